import { menuItem, writeMenu } from '../shared/context-menu';
import { textStatesOf } from './commands/text-commands';
import { shapeStates } from './shape-commands';
import type { SlideSession } from './slide-session';
import type { SlideView } from './slide-view';

const clipboardItems = [menuItem('Cu~t', 'Cut'), menuItem('~Copy', 'Copy'), menuItem('~Paste', 'Paste')];

const formatItems = [menuItem('C~lear Formatting', 'ResetAttributes')];

/** What one can do with the shape that one has clicked with the right button. Texts have a menu of their own. */
export function tellShapeMenu(session: SlideSession, view: SlideView): void {
  const groups = [clipboardItems, view.writing ? formatItems : []];
  view.send(writeMenu(groups, { ...shapeStates(session, view), ...textStatesOf(view) }));
}
