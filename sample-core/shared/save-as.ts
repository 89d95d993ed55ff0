import { decodeOrKeep } from '../protocol/request';
import type { Incoming } from './answers';

/**
 * Writes the document into a new file beside its own, and sends the page there. No file is ever replaced. A format that we
 * can't write becomes that of the document.
 */
export async function saveAs({ request, session, view }: Incoming): Promise<void> {
  if (view.permission !== 'edit') {
    view.send('error: cmd=saveas kind=saveasfailed');
    return;
  }
  session.finishWriting(view);
  const wanted = decodeOrKeep(request.textOf('url').replace(/^wopi:/, ''));
  const [, stem = '', extension = ''] = /(?:^|[/\\.])([^./\\][^/\\]*?)(?:\.([^./\\]*))?$/.exec(wanted) ?? [];
  const [own = ''] = /[^.]*$/.exec(session.file.name) ?? [];
  const converted = await session.exportAs(extension.toLowerCase());
  const content = converted ?? (await session.exportAs(own));
  try {
    if (!content || !stem) throw new Error(`There is no name in "${wanted}".`);
    const name = await session.file.writeBeside(stem, converted ? extension : own, content);
    view.send(
      `saveas: url=${addressBeside(view.documentAddress, name)} filename=${encodeURIComponent(name)}`,
    );
  } catch (error) {
    console.error(`"${session.file.name}" could not be saved as "${wanted}": ${String(error)}`);
    view.send('error: cmd=saveas kind=saveasfailed');
  }
}

/** Of another document in the same folder. Pages also open documents by a mere path. */
export function addressBeside(address: string, name: string): string {
  return new URL(encodeURIComponent(name), URL.canParse(address) ? address : 'file:///').href;
}
