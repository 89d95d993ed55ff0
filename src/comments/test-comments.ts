import { openTestDocument, type TestDocument } from '../document/test-document';
import type { DocumentType } from '../document/document-layer';
import type { Permission } from '../frame/permissions';
import { Comments } from './comments';
import { commentFeatures } from './insert-comment';

export interface TestComments extends TestDocument {
  comments: Comments;
  /** What the core says somebody has done to a comment. */
  tell(action: 'Add' | 'Remove' | 'Modify' | 'Resolve', id: string, fields?: object): void;
}

/** A comment of Ann, as the core tells it. */
export function describe(id: string, fields: object = {}): object {
  return {
    id,
    parent: '0',
    author: 'Ann',
    dateTime: '2026-03-09T09:30:00,000000000',
    text: `Text ${id}`,
    resolved: 'false',
    anchorPos: '1500, 3000, 0, 300',
    rectangle: '1500, 3000, 566, 566',
    parthash: 'slide',
    tab: 0,
    ...fields,
  };
}

/** A document with these comments, next to which there is no room for their boxes. */
export function openTestComments(
  told: object[],
  docType: DocumentType = 'text',
  permission: Permission = 'edit',
): TestComments {
  const opened = openTestDocument(docType, permission, {
    createSections: (layer) => new Comments(layer).sections,
  });
  const { map, layer, receive } = opened;
  Object.assign(map, commentFeatures, { isPermissionEditForComments: () => true });
  const isOnSlides = ['presentation', 'drawing'].includes(docType);
  Object.assign(layer, { selectedPart: 0, ...(isOnSlides && { slides: { slideIds: ['slide'] } }) });
  receive(`commandvalues: ${JSON.stringify({ comments: told })}`);
  const comments = map.comments!;
  opened.socket.take();
  return {
    ...opened,
    comments,
    tell: (action, id, fields) =>
      receive(`comment: ${JSON.stringify({ comment: { action, ...describe(id, fields) } })}`),
  };
}

/** Presses the button with this name that was added last, and is to be seen. */
export function press(name: string): void {
  const buttons = document.querySelectorAll<HTMLElement>('button, [role=menuitem], input[type=button]');
  const meant = [...buttons].findLast(
    (button) =>
      [button.ariaLabel, button.textContent, (button as HTMLInputElement).value].includes(name) &&
      button.checkVisibility(),
  );
  if (!meant) throw new Error(`There is no button "${name}"`);
  meant.click();
}
