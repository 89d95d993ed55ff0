import { decodeOrKeep } from '../protocol/request';
import type { Incoming } from './answers';

/**
 * Writes the document into a new file beside its own, and sends the page there. No file is ever replaced. A format that we
 * can't write becomes that of the document.
 */
export async function saveAs({ request, session, view }: Incoming): Promise<void> {
  const wanted = decodeOrKeep(request.textOf('url').replace(/^wopi:/, ''));
  const [, stem = '', extension = ''] = /(?:^|[/\\.])([^./\\][^/\\]*?)(?:\.([^./\\]*))?$/.exec(wanted) ?? [];
  const [own = ''] = /[^.]*$/.exec(session.file.name) ?? [];
  const converted = await session.exportAs(extension.toLowerCase());
  const content = converted ?? (await session.exportAs(own));
  try {
    if (!content || !stem) throw new Error(`There is no name in "${wanted}".`);
    const name = await session.file.writeBeside(stem, converted ? extension : own, content);
    const address = new URL(encodeURIComponent(name), addressOf(view.clipboardAddress));
    view.send(`saveas: url=${address.href} filename=${encodeURIComponent(name)}`);
  } catch (error) {
    console.error(`"${session.file.name}" could not be saved as "${wanted}": ${String(error)}`);
    view.send('error: cmd=saveas kind=saveasfailed');
  }
}

/** Of the document, as the page knows it. */
function addressOf(clipboardAddress: string): string {
  return new URL(clipboardAddress).searchParams.get('WOPISrc') ?? '';
}
