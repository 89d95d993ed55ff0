import { isInField } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';

/** What only looks, or saves. Where a tool is there several times, its id ends with a number. */
const looking =
  /^(save|fold|zoom.*|show(ruler|statusbar)|sidebar|searchdialog|(search)?(prev|next)|.*_wizard|userlist)\d*$/i;

/** In a comment, these are for what one writes there. */
const takingBack = /^(un|re)do\d*$/i;

/** With the keyboard, one presses these several times in a row. */
const repeated = /^(zoom(in|out)|(search)?(prev|next)|(first|prev|next|last)record)$/;

/** A look or a save in between takes nobody out of a field, and one copies and pastes there, too. */
export function staysInField(map: DocumentMap, tool: string): boolean {
  if (!isInField(map)) return false;
  if (looking.test(tool) || (app.view.commentHasFocus && takingBack.test(tool))) return true;
  return Boolean(map.clipboard?.commands.isForField(`.vyn:${tool}`));
}

/** Who has used a tool of a bar writes on in the document. The keyboard on the screen stays as it is. */
export function writeOn(map: DocumentMap, tool: string): void {
  if (globalThis.ThisIsTheiOSApp || staysInField(map, tool)) return;
  if (isInField(map) || !repeated.test(tool)) map.focus(map.canAcceptKeyboardInput());
}

/** For tools that keep their clicks to themselves. One that opens something keeps the keyboard for that. */
export function writeOnAfterTools(map: DocumentMap, panel: HTMLElement): void {
  // Who is in a field goes on there after the arrows beside it.
  const arrows = '.spinfieldcontainer:not(:focus-within) .spinfieldarrows';
  const tools = `:is(.vynface, .ui-valueset button, ${arrows}):not([aria-haspopup], [aria-disabled])`;
  const onClick = ({ target }: Event): void => {
    const tool = target instanceof Element ? target.closest(tools) : null;
    if (tool) writeOn(map, tool.closest('[id]')?.id ?? '');
  };
  panel.addEventListener('click', onClick, { capture: true });
}

/** Enter in a field, as behind a font's size, and a choice from a list have finished there, too. */
export function writeOnAfterFields(map: DocumentMap, panel: HTMLElement): void {
  // Keys go through a closed list. Enter and the space bar open it, and it then keeps its keys to itself.
  let isStepping = false;
  panel.addEventListener('keydown', (event) => {
    const { key, target, isComposing, defaultPrevented } = event;
    isStepping = key !== 'Enter' && key !== ' ';
    const isInText = target instanceof HTMLInputElement && target.selectionStart !== null;
    if (key !== 'Enter' || isComposing || defaultPrevented || !isInText) return;
    // The text would get a new line. The field tells of its value as it loses the focus.
    event.preventDefault();
    map.focus();
  });
  panel.addEventListener('keyup', () => (isStepping = false));
  panel.addEventListener('change', ({ target }) => {
    if (target instanceof HTMLSelectElement && !isStepping) map.focus();
  });
}
