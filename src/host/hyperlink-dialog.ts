import { completeAddress } from '../base/complete-address';
import { stripHTML } from '../map/clipboard/plain-text';
import { openLastingDialog } from '../map/lasting-dialog';
import type { DocumentMap } from '../map/map';

/** Makes a link, or changes the one at the caret. */
export function showLinkDialog(map: DocumentMap): void {
  // Its keys are there also where its buttons are off, and then the link would come to nothing.
  if (map.stateChangeHandler.getItemValue('.vyn:HyperlinkDialog') === 'disabled') return;
  const { text, link } = findInitialValues(map);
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
  const closed = new AbortController();
  // On a slow connection, the selected text is still on its way.
  const fill = (): void => {
    if (textField.value) return;
    textField.value = selectedText(map).trim();
    if (textField.value && document.activeElement === textField) linkField.focus();
  };
  if (!link) map.on('selectioncontent', () => queueMicrotask(fill), closed.signal);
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
      map.sendVynCommand('.vyn:SetHyperlink', {
        'Hyperlink.Text': { type: 'string', value: textField.value },
        'Hyperlink.URL': { type: 'string', value: completeAddress(linkField.value) },
      });
    },
    onClose: () => {
      closed.abort();
      map.focus(map.canAcceptKeyboardInput());
    },
  });
  const isTextSelected = map.docLayer?.textSelections.text.empty() === false;
  (textField.value || isTextSelected ? linkField : textField).focus();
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

function findInitialValues(map: DocumentMap): { text: string; link: string } {
  const { text, link } = map.hyperlinkUnderCursor ?? {};
  if (text && link) return { text, link };
  return { text: selectedText(map), link: '' };
}

function selectedText({ clipboard: clip, docLayer: layer, stateChangeHandler }: DocumentMap): string {
  // Phone apps have no clipboard bridge.
  if (clip?.selectionType !== 'text') return stripHTML(layer?.textSelections.content ?? '');
  const canCopy = stateChangeHandler.getItemValue('.vyn:Copy') === 'enabled';
  return canCopy ? stripHTML(clip.selectionContent) : '';
}
