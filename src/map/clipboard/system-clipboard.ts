import { keepOrigin } from './origin';

// The browser's own interface to the system's clipboard. Browsers ask the user for it, refuse it on pages without
// encryption and in many frames, or don't have it: all of that rejects.

export interface ClipboardTexts {
  html: string;
  text: string;
}

/** What the texts are may still have to be found out: the user's key press counts until then. */
export async function writeSystemClipboard(texts: ClipboardTexts | Promise<ClipboardTexts>): Promise<void> {
  const blobOf = async (type: string, choose: (texts: ClipboardTexts) => string): Promise<Blob> =>
    new Blob([choose(await texts)], { type });
  const blobs = {
    'text/plain': blobOf('text/plain', ({ text }) => text),
    'text/html': blobOf('text/html', ({ html }) => keepOrigin(html)),
  };
  // Nobody else does where the browser refuses at once.
  for (const blob of Object.values(blobs)) blob.catch(() => {});
  await navigator.clipboard.write([new ClipboardItem(blobs)]);
}

/** In the form in which a paste event brings it. */
export async function readSystemClipboard(): Promise<DataTransfer> {
  // What is there changes when the core has told what was copied. Browsers don't hand out what was there before.
  return toTransfer(await readItems()).catch(async () => toTransfer(await readItems()));
}

function readItems(): Promise<ClipboardItems> {
  const clipboard: ReadableClipboard = navigator.clipboard;
  // Cleaned HTML may have lost its origin. Nothing that we read is ever shown or run by the page.
  return clipboard.read({ unsanitized: ['text/html'] });
}

async function toTransfer(items: ClipboardItems): Promise<DataTransfer> {
  const transfer = new DataTransfer();
  for (const item of items)
    for (const type of item.types) {
      const content = await item.getType(type);
      if (type.startsWith('image/')) transfer.items.add(new File([content], 'image', { type }));
      else transfer.setData(type, await content.text());
    }
  return transfer;
}

/** Some browsers take options that our types don't know yet. */
interface ReadableClipboard {
  read(options: { unsanitized: string[] }): Promise<ClipboardItems>;
}
