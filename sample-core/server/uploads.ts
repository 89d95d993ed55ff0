import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Core } from '../core';
import { documentOfUpload } from '../protocol/document-address';
import { keepPicture } from '../shared/pictures';
import { fetchPicture, largestPicture } from '../shared/uploads';
import { readForm, sendStatus } from './http';

/** Pages bring the pictures here that go into a document. */
export async function takeUpload(
  request: IncomingMessage,
  response: ServerResponse,
  core: Core,
): Promise<void> {
  if (Number(request.headers['content-length']) > largestPicture) {
    // Browsers hear an answer only once all is sent.
    request.resume().once('end', () => sendStatus(response, 413, 'The file is too large.'));
    return;
  }
  const form = await readForm(request);
  const textOf = (field: string): string => String(form?.get(field) ?? '');
  const session = await core.library.openedAt(documentOfUpload(request.url ?? '') ?? '');
  const view = session?.presentViews.find(({ uploads }) => uploads.takeId(textOf('childid')));
  if (!view) {
    sendStatus(response, 404, 'The document gave no such id.');
    return;
  }
  const file = form?.get('file');
  const picture =
    file instanceof File
      ? keepPicture(Buffer.from(await file.arrayBuffer()))
      : await fetchPicture(textOf('url'));
  if (picture) view.uploads.add(textOf('name'), picture);
  sendStatus(response, picture ? 200 : 415);
}
