import { completeAddress } from '../base/complete-address';
import { isCaretKey, isClick, isTyping, keyOf, movesCaretOnly, selectsAll } from '../channel/message-kinds';
import type { OutgoingMessage } from '../channel/transport';
import { askForSelection } from '../map/clipboard/ask-for-selection';
import { stripHTML } from '../map/clipboard/plain-text';
import { openLastingDialog } from '../map/lasting-dialog';
import type { DocumentMap } from '../map/map';

/** Makes a link, or changes the one at the caret. */
export function showLinkDialog(map: DocumentMap): void {
  // Its keys are there also where its buttons are off, and then the link would come to nothing.
  if (map.stateChangeHandler.getItemValue('.vyn:HyperlinkDialog') === 'disabled') return;
  const { turns, delivery } = app.socket!;
  // Until the core has told what came of the last click, the page has the text that was selected before.
  const isKnown = !turns.isTaken && delivery.hasToldAll;
  const { text, link } = isKnown ? findInitialValues(map) : { text: '', link: '' };
  const textField = document.createElement('textarea');
  textField.name = 'text';
  textField.id = 'hyperlink-text-box';
  textField.rows = 2;
  textField.value = text.trim();
  if (map.wopi.DisableCopy) keepInside(textField);
  const linkField = document.createElement('input');
  linkField.name = 'link';
  linkField.id = 'hyperlink-link-box';
  linkField.autocomplete = 'off';
  linkField.value = link;
  const content = document.createElement('div');
  content.className = 'hyperlink-fields';
  content.append(withLabel(_('Text'), textField), withLabel(_('Link'), linkField));
  const begin = (isTextSelected: boolean): void =>
    (textField.value || isTextSelected ? linkField : textField).focus();
  const isSelected = (): boolean => map.docLayer?.textSelections.text.empty() === false;
  const fill = (values: { text: string; link: string }): void => {
    // Who has begun to write goes on there.
    const isUntouched = !textField.value && !linkField.value;
    textField.value ||= values.text.trim();
    linkField.value ||= values.link;
    if (isUntouched && content.contains(document.activeElement)) begin(isSelected());
  };
  const closed = new AbortController();
  // On a slow connection, the selected text is still on its way.
  const onContent = (): void => fill({ text: selectedText(map), link: '' });
  if (isKnown && !link) map.on('selectioncontent', () => queueMicrotask(onContent), closed.signal);
  if (!isKnown) void turns.take(async () => fill(await askForValues(map)), { isEdit: false });
  openLastingDialog(map, {
    title: _('Insert hyperlink'),
    content,
    overlayClass: 'hyperlink-dialog',
    isForCaret: true,
    closesOnOverlayClick: false,
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: _('OK'), answer: 'ok', kind: 'primary' },
    ],
    onAnswer: (answer) => {
      if (answer !== 'ok' || linkField.value === '') return;
      const send = (): void => {
        map.sendVynCommand('.vyn:SetHyperlink', {
          'Hyperlink.Text': { type: 'string', value: textField.value },
          'Hyperlink.URL': { type: 'string', value: completeAddress(linkField.value) },
        });
      };
      // The text may not be here yet.
      if (turns.isTaken) void turns.take(() => Promise.resolve(send));
      else send();
    },
    onClose: () => {
      closed.abort();
      map.focus(map.canAcceptKeyboardInput());
    },
  });
  begin(isKnown ? isSelected() : hasJustSelected(map));
}

/** Whether something is selected after all that the user has done, of which the core has yet to tell. */
function hasJustSelected({ docLayer, mouse }: DocumentMap): boolean {
  const { turns, delivery } = app.socket!;
  const decides = (action: OutgoingMessage): boolean =>
    isTyping(action) ||
    isCaretKey(keyOf(action)) ||
    selectsAll(action) ||
    /^mouse .* buttons=1 /.test(String(action));
  const last = turns.waiting.findLast(decides) ?? delivery.findLast(decides);
  if (last === undefined || isTyping(last)) return false;
  // Each click and each arrow key selects a cell.
  if (docLayer?.isSpreadsheet()) return true;
  return isClick(last) ? mouse?.hasDragged === true : !movesCaretOnly(last);
}

/** The browser copies and drags what is in its fields, and this one may hold the whole document. */
function keepInside(field: HTMLElement): void {
  for (const type of ['copy', 'cut', 'dragstart'])
    field.addEventListener(type, (event) => event.preventDefault());
}

function withLabel(label: string, field: HTMLElement): HTMLLabelElement {
  const element = document.createElement('label');
  element.className = 'dialog-field';
  element.append(label, field);
  return element;
}

function findInitialValues(map: DocumentMap, selected = selectedText(map)): { text: string; link: string } {
  const { text, link } = map.hyperlinkUnderCursor ?? {};
  return text && link ? { text, link } : { text: selected, link: '' };
}

/** A core that never answers leaves them to the user. */
async function askForValues(map: DocumentMap): Promise<{ text: string; link: string }> {
  const html = (await askForSelection(map, { hasTime: true })) ?? '';
  const selected = mayCopy(map) ? stripHTML(html) : '';
  // In some cores, a single cell is no selection, but the page knows what it holds.
  return findInitialValues(map, selected || (map.docLayer?.isSpreadsheet() ? selectedText(map) : ''));
}

function selectedText(map: DocumentMap): string {
  const { clipboard: clip, docLayer: layer } = map;
  // Phone apps have no clipboard bridge.
  if (clip?.selectionType !== 'text') return stripHTML(layer?.textSelections.content ?? '');
  return mayCopy(map) ? stripHTML(clip.selectionContent) : '';
}

function mayCopy({ stateChangeHandler }: DocumentMap): boolean {
  return stateChangeHandler.getItemValue('.vyn:Copy') === 'enabled';
}
