import type { Request } from '../protocol/request';
import { save, showSidebar } from './commands';
import { forgetDialog, passToDialog } from './dialogs/dialog';
import type { DocumentSession } from './document-session';
import { offerDownload } from './downloads';
import { pictureLetter } from './format';
import { saveAs } from './save-as';
import { signAndUpload, tellSignature } from './signing';
import { giveUploadId, insertFile, pastePicture } from './uploads';
import type { View } from './view';

export interface Incoming<Session = DocumentSession, KindOfView = View> {
  request: Request;
  /** The bytes behind the first line of a byte frame. */
  attachment: Buffer;
  session: Session;
  view: KindOfView;
}

export type Answer<Message = Incoming> = (incoming: Message) => void | Promise<void>;

/** What a page sends about any kind of document, by the first word. */
const commonAnswers: [name: string, answer: Answer][] = [
  ['clientvisiblearea', ({ request, view }) => view.setVisibleArea(request)],
  ['clientzoom', ({ request, view }) => view.setZoom(request)],
  ['tilecombine', ({ request, view }) => view.requestTiles(request)],
  ['tile', ({ request, view }) => view.requestTiles(request)],
  ['tileprocessed', ({ view }) => view.confirmTile()],
  ['canceltiles', ({ view }) => view.cancelTiles()],
  ['gettextselection', tellSelection],
  ['commandvalues', tellValues],
  ['save', save],
  ['savetostorage', save],
  ['saveas', saveAs],
  ['downloadas', download],
  ['getchildid', giveUploadId],
  ['insertfile', insertFile],
  ['paste', paste],
  ['dialogevent', passDialogEvent],
  ['windowcommand', forgetDialog],
  ['closedocument', endSession],
  ['removesession', removeView],
  ['versionrestore', prepareForOlderVersion],
  ['useractive', comeBack],
  ['userinactive', ({ view }) => view.setActive(false)],
  ['asksignaturestatus', tellSignature],
  ['exportsignanduploaddocument', signAndUpload],
  // Whoever keeps this server learns that there is a newer one, which there never is.
  ['infobar', ({ view }) => view.isAdministrator && view.send('infobar: {"mivowsd_version":"99.0"}')],
  ['ping', ({ view }) => view.send(`pong rendercount=${view.renderedTiles}`)],
];

/** Answers with what a kind of document does in its own way, or else as all do. */
export function answerWith<Message extends Incoming>(
  own: [name: string, answer: Answer<Message>][],
): Answer<Message> {
  const answers = new Map<string, Answer<Message>>([...commonAnswers, ...own]);
  // Messages that we do not know ask for something that this core does not do.
  return (incoming) => answers.get(incoming.request.name)?.(incoming);
}

function tellValues({ request, session, view }: Incoming): void {
  view.send(`commandvalues: ${JSON.stringify(session.valuesFor(view, request.textOf('command')))}`);
}

function paste({ request, attachment, session, view }: Incoming): void {
  const type = request.textOf('mimetype');
  if (type.startsWith('image/')) pastePicture(session, view, attachment);
  else session.paste(view, type, attachment);
}

function passDialogEvent({ request, session, view }: Incoming): void {
  // Phones ask so for the sidebar, which they show in a panel.
  if (request.rest.startsWith('-1 ')) showSidebar(session, view);
  else passToDialog(view, request);
}

/** Pages hold what is selected, so that the browser can copy it at once. They fetch more than this on request. */
const longestHeldSelection = 100_000;

function tellSelection({ request, session, view }: Incoming): void {
  const { text } = session.selectedText(view);
  const isHtml = request.textOf('mimetype').startsWith('text/html');
  if (text.length > longestHeldSelection || text.includes(pictureLetter)) view.send('complexselection:');
  else if (text) view.send(`textselectioncontent: ${isHtml ? session.selectionAsHtml(view) : text}`);
}

async function download({ request, session, view }: Incoming): Promise<void> {
  session.finishWriting(view);
  const content = await session.exportAs(request.textOf('format'));
  if (!content) {
    view.send('error: cmd=downloadas kind=saveasfailed');
    return;
  }
  const name = request.decodedTextOf('name');
  view.send(`downloadas: id=${request.textOf('id')} downloadid=${offerDownload({ name, content })}`);
}

/**
 * A host page wants everybody out. It is also the answer of a user who heard that someone else has changed the file, and
 * prefers that version.
 */
async function endSession({ session, view }: Incoming): Promise<void> {
  if (view.permission !== 'edit') return;
  for (const present of session.presentViews) session.finishWriting(present);
  const isConflict = await session.file.wasChangedByOthers();
  await (isConflict ? session.reload() : session.saveQuietly());
  closeForAll(session, isConflict ? 'documentconflict' : 'ownertermination');
}

/** The host page is about to put an older version in the place of the file. */
async function prepareForOlderVersion({ session, view }: Incoming): Promise<void> {
  if (view.permission !== 'edit') return;
  for (const present of session.presentViews) session.finishWriting(present);
  await session.saveQuietly();
  closeForAll(session, 'versionrestore: prerestore_ack');
}

function closeForAll(session: DocumentSession, reason: string): void {
  for (const present of session.presentViews) present.send(`close: ${reason}`);
}

function removeView({ request, session, view }: Incoming): void {
  const removed = session.presentViews.find(({ id }) => String(id) === request.rest);
  if (view.permission === 'edit') removed?.send(`removesession ${removed.id}`);
}

function comeBack({ session, view }: Incoming): void {
  view.setActive(true);
  session.update();
}
