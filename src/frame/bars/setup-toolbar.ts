/*
 * Connects the map's events to the handlers that the bars share, and offers one way to leave the
 * document. The close button and map.leave() both end in leave(), which decides between telling
 * the mobile app, asking the user and leaving at once. Results of commands pass through
 * onCommandResult: those of saving go on to the host page as a post, and those of undo and redo
 * may lead to an offer to repair.
 */
import { openDialog } from '../../kit/dialog';
import { createIcon } from '../../kit/icon';
import { enableTooltip } from '../../kit/tooltip';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import { leaveDocument, losesWorkByLeaving } from '../../map/save-and-leave';
import { runAction } from '../page-actions';
import { setupFileFields } from './file-fields';
import { followPermission } from './item-states';
import { onUpdateParts } from './parts-and-pages';
import { focusSearchField, onSearch } from './search-field';

declare module '../../map/map' {
  interface DocumentMap {
    /** Leaves the editor. */
    leave(): void;
  }
}

/** What all bars have in common. Called once, before there is a document. */
export function setupToolbar(map: DocumentMap): void {
  // The method exists only from here on; until then the map has the declaration alone.
  map.leave = () => leave(map);
  map.on('focussearch', focusSearchField);
  map.on('search', (event) => onSearch(map, event));
  map.on('updatepermission', (event) => followPermission(map, event));
  map.on('commandresult', (event) => onCommandResult(map, event));
  map.on('updateparts', onUpdateParts);
  // Turning a page and a change of the parts both end in the same handler, so it has to cope with
  // either event.
  map.on('pagenumberchanged', onUpdateParts);
  setupCloseButton(map);
  setupFileFields(map);
}

function leave(map: DocumentMap): void {
  // Comes before the choice below, so that what is still being written in a sheet is finished
  // before losesWorkByLeaving is asked.
  map.docLayer?.sheets?.finishWriting();
  if (ThisIsAMobileApp) postMobileMessage('BYE');
  else if (losesWorkByLeaving(map)) askToLeave(map);
  else leaveDocument(map);
}

/** As browsers do when somebody closes the page. */
function askToLeave(map: DocumentMap): void {
  openDialog({
    message: _('Unsaved changes'),
    isAlert: true,
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: _('Close document'), answer: 'leave', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      // Whatever is not a clear "leave" keeps the document open.
      if (answer !== 'leave') return;
      leaveDocument(map);
      map.textInput.giveUpUnsentWork();
    },
  });
}

/** Phones leave the document from their top bar. */
function setupCloseButton(map: DocumentMap): void {
  const wrapper = document.getElementById('closebuttonwrapper');
  const button = document.getElementById('closebutton');
  const isWanted = Boolean(Params.closeButtonEnabled);
  // Not wanted: hidden everywhere. Wanted on a desktop or tablet: shown. Wanted on a phone: the
  // style stays as it is.
  if (wrapper && (!isWanted || !mode.isMobile())) wrapper.style.display = isWanted ? 'block' : 'none';
  // The wrapper and the button are looked up separately, and either may be absent from the page.
  if (!button) return;
  button.className = 'bar-button';
  button.title = button.ariaLabel = _('Close document');
  button.replaceChildren(createIcon('cancel'));
  enableTooltip(button);
  button.addEventListener('click', () => leave(map));
}

function onCommandResult(map: DocumentMap, event: MapEvents['commandresult']): void {
  const { commandName, success = false, result } = event;
  // The result may be absent or something other than an object, and "in" throws on what is no
  // object. Hence the checks in front of it.
  const value = typeof result === 'object' && result && 'value' in result ? result.value : undefined;
  if (commandName === '.vyn:Save') {
    if (success) map.everModified = true;
    // The reason is passed on only for a failure, so the host page can't mistake a leftover value
    // for one.
    const args = success ? { success } : { success, result: value };
    map.fire('postMessage', { msgId: 'Action_Save_Resp', args });
  } else if (commandName === '.vyn:Undo' || commandName === '.vyn:Redo') {
    // The number says how many edits of others are in the way.
    const isConflict = success && value !== undefined && value !== '' && !Number.isNaN(Number(value));
    if (isConflict)
      map.uiManager.showSnackbar(
        _('Conflict Undo/Redo with multiple users. Please use document repair to resolve'),
        _('Repair'),
        () => runAction(map, { id: 'repair' }),
      );
  }
}
