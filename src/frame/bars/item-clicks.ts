/*
 * Takes a click in a bar to the one thing it should do: a 'postMessage' event, a command, a
 * colour, or an action looked up by id. answerClick tries these in that order and stops at the
 * first that fits, so an item with a command never reaches the `actions` table. Both phone bars
 * pass clicks on to it.
 */
import type { BarClick } from '../../kit/toolbar';
import type { DocumentMap } from '../../map/map';
import { mayPageSave } from '../../map/save-and-leave';
import { runAction } from '../page-actions';
import { describeColourPanel, isColourItem, applyColour } from './colours';
import { runItemCommand } from './item-commands';
import { showSearchBar } from './search-bar';
import { writeOn } from './write-on';

/** What items and entries do that run no office command, by id. */
const actions = new Map<string, (map: DocumentMap) => void>([
  ['print', runs('print')],
  ['save', runs('save')],
  ['showsearchbar', showSearchBar],
  ['presentation', runs('fullscreen-presentation')],
  ['fullscreen-presentation', runs('fullscreen-presentation')],
  ['insertannotation', runs('insertcomment')],
  ['insertgraphic', runs('insertgraphic')],
  ['localgraphic', runs('insertgraphic')],
  ['remotegraphic', runs('insertgraphicremote')],
  ['fontcolor', (map) => showColourPanel(map, 'fontcolor')],
  ['backcolor', (map) => showColourPanel(map, 'backcolor')],
  ['fold', (map) => map.uiManager.toggleMenubar()],
  ['hamburger-tablet', (map) => map.uiManager.toggleMenubar()],
  ['close', (map) => map.uiManager.enterReadonlyOrClose()],
  ['closemobile', (map) => map.uiManager.enterReadonlyOrClose()],
  ['link', runs('inserthyperlink')],
  ['languagecode', (map) => map.fire('languagedialog')],
]);

/** Answers every click in the main bar. */
export function answerClick(map: DocumentMap, { target, item, subItem, color }: BarClick): void {
  const clicked = subItem ?? item;
  const id = clicked.id ?? '';
  writeOn(map, target);
  // writeOn comes before this check, so it runs for a disabled item as well; nothing after it
  // does.
  if (clicked.disabled) return;
  // With a subItem, `clicked` is the entry and not the item, so only a press on the button itself
  // is reported. Such a button does nothing else, even if it has a command.
  if (clicked.postmessage && clicked === item && item.type === 'button')
    map.fire('postMessage', { msgId: 'Clicked_Button', args: { Id: id } });
  else if (clicked.vyn) {
    // A refused save ends here. The branches below belong to the outer chain, so `actions` isn't
    // tried instead.
    if (id !== 'save' || mayPageSave(map, 'toolbar')) runItemCommand(map, clicked);
  } else if (color !== undefined && isColourItem(id)) applyColour(map, id, color);
  else actions.get(id)?.(map);
}

/** What the menus offer, too. */
function runs(id: string): (map: DocumentMap) => void {
  return (map) => runAction(map, { id, source: 'toolbar' });
}

/** Elsewhere, the item itself opens a palette. */
function showColourPanel(map: DocumentMap, id: 'fontcolor' | 'backcolor'): void {
  if (mode.isMobile()) map.fire('mobilewizard', { data: describeColourPanel(map, id) });
}
