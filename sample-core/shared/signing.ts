import type { Incoming } from './answers';
import type { DocumentSession } from './document-session';

/** Nobody here can sign anything, so we only remember what somebody wanted to sign. */
const signed = new WeakSet<DocumentSession>();

export function tellSignature({ session, view }: Incoming): void {
  view.send(`signaturestatus: ${signed.has(session) ? 1 : 0}`);
}

/** "Uploads" the document, if the page has handed over all that it takes. */
export function signAndUpload(incoming: Incoming): void {
  const { attachment, session, view } = incoming;
  const order: Record<string, unknown> = JSON.parse(attachment.toString());
  const needed = ['x509Certificate', 'privateKey', 'chain', 'filename', 'wopiUrl', 'token', 'type'];
  const isComplete = needed.every((name) => order[name]);
  view.send(`signeddocumentuploadstatus: ${isComplete ? 'OK' : 'FAILED'}`);
  if (isComplete) signed.add(session);
  tellSignature(incoming);
}
