/*
 * Builds the menu for a click with the right button and sends it to the page. Its groups depend on
 * whether a shape is selected and whether its text is being written, and its entries on the states
 * of the commands.
 */
import { clipboardItems, type MenuItem, menuItem, writeMenu } from '../shared/context-menu';
import { translate } from '../shared/dialogs/translation';
import { shapeStates } from './commands/shape-commands';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';
import { followShape } from './writing/writing-answers';
import { textStatesOf } from './writing/writing-commands';

const formatItems = [menuItem('C~lear Formatting', 'ResetAttributes')];

const submenus: Record<string, MenuItem[]> = {
  Arrange: [
    menuItem('Bring to ~Front', 'BringToFront'),
    menuItem('Bring For~ward', 'ObjectForwardOne'),
    menuItem('Send Ba~ckward', 'ObjectBackOne'),
    menuItem('Send to ~Back', 'SendToBack'),
  ],
  Rotate: [menuItem('Rotate 90° ~Left', 'RotateLeft'), menuItem('Rotate 90° ~Right', 'RotateRight')],
};

/** What one can do with the shape that one has clicked with the right button. Texts have a menu of their own. */
export function openMenu(session: SlideSession, view: SlideView): void {
  // Comes first, as the states and groups below are read from the selection that it brings up to
  // date.
  followShape(session, view);
  const states = { ...shapeStates(session, view), ...textStatesOf(view) };
  // States are kept under bare names, so the prefix is cut off before the lookup. Only entries
  // known to be disabled are left out.
  const placing = Object.entries(submenus).map(([name, items]): MenuItem => ({
    type: 'menu',
    text: translate(view.language, name),
    menu: items.filter(({ command = '' }) => states[command.replace('.vyn:', '')] !== 'disabled'),
  }));
  // While the text is open, arranging and turning give way to the formatting of letters.
  const hasShape = view.selectedShape !== undefined && !view.writing?.isOpen;
  const groups = [clipboardItems, hasShape ? placing : [], view.writing ? formatItems : []];
  view.send(writeMenu(groups, states));
}
