import { toHexColour } from '../../base/view-colours';
import { bars, type Bar } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { CommandState } from '../../map/state-change-handler';
import { itemsThatShow } from './item-commands';

/** Commands whose state is more than on or off, with what the main bar shows of it. */
const valuesInBar = new Map<string, (bar: Bar, state: string) => void>([
  ['.vyn:AssignLayout', (_bar, state) => showLayout(state)],
  ['.vyn:FontColor', (bar, state) => showColour(bar, state, 'fontcolor')],
  ['.vyn:Color', (bar, state) => showColour(bar, state, 'fontcolor')],
  ['.vyn:BackColor', (bar, state) => showColour(bar, state, 'backcolor', 'backgroundcolor')],
  ['.vyn:BackgroundColor', (bar, state) => showColour(bar, state, 'backcolor', 'backgroundcolor')],
  ['.vyn:CharBackColor', (bar, state) => showColour(bar, state, 'backcolor', 'backgroundcolor')],
  ['.vyn:LanguageStatus', (bar, state) => bar.set('languagecode', { text: state.split(';')[1] ?? state })],
  [
    '.vyn:ModifiedStatus',
    (bar, state) => bar.set('save', { img: state === 'true' ? 'savemodified' : 'save' }),
  ],
]);

/** Shows a command's state in the main bar. Called by the dozen whenever the caret moves, so it only changes what shows it. */
export function showCommandState(map: DocumentMap, commandName: string, state: CommandState): void {
  const bar = bars.get('editbar');
  if (!bar || !commandName) return;
  valuesInBar.get(commandName)?.(bar, String(state));
  for (const id of itemsThatShow(map, bar, commandName)) showToggle(bar, id, state, map.isPermissionEdit());
}

/** For readers, items stay disabled whatever the core says. `followPermission` looks at the states when editing begins. */
function showToggle(bar: Bar, id: string, state: CommandState, mayEdit: boolean): void {
  const enabled = mayEdit ? { disabled: false } : {};
  if (state === 'true' || state === 'false') bar.set(id, { checked: state === 'true', ...enabled });
  else if (!mayEdit) return;
  // Of a colour, the state is its number.
  else if (state === 'enabled' || /^-?\d+$/.test(String(state))) bar.set(id, enabled);
  else if (state === 'disabled') {
    if (bar.get(id)?.checked) bar.uncheck(id);
    bar.disable(id);
  }
}

function showColour(bar: Bar, state: string, ...ids: string[]): void {
  const colour = Number.parseInt(state, 10);
  if (Number.isNaN(colour)) return;
  const stripe = colour === -1 ? 'transparent' : toHexColour(colour);
  for (const id of ids) bar.set(id, { stripe });
}

function showLayout(layout: string): void {
  for (const select of document.querySelectorAll<HTMLSelectElement>('select.styles-select')) {
    select.value = layout;
    select.dispatchEvent(new Event('change'));
  }
}

const usableByReaders = new Set(['closemobile', 'undo', 'redo', 'hamburger-tablet']);

/** Disables most items of the main bar for readers. */
export function followPermission(map: DocumentMap, { perm }: MapEvents['updatepermission']): void {
  const mayEdit = perm === 'edit';
  for (const element of document.querySelectorAll('.main-nav, #toolbar-down'))
    element.classList.toggle('readonly', !mayEdit);
  const back = document.getElementById('toolbar-mobile-back');
  back?.classList.toggle('editmode-on', mayEdit);
  back?.classList.toggle('editmode-off', !mayEdit);
  const bar = bars.get('editbar');
  if (!bar) return;
  const states = Object.entries(map.stateChangeHandler.getItems());
  const forbidden = new Set(
    states.flatMap(([command, state]) => (state === 'disabled' ? itemsThatShow(map, bar, command) : [])),
  );
  for (const { id, type } of bar.items)
    if (id !== undefined && type !== 'html' && type !== 'break' && (mayEdit || !usableByReaders.has(id)))
      bar.set(id, { disabled: !mayEdit || forbidden.has(id) });

  const wayBack = mayEdit
    ? { img: 'editmode', hint: _('Done') }
    : { img: 'closemobile', hint: _('Close document') };
  bar.set('closemobile', wayBack);
}
