import { decodeOrKeep } from '../protocol/request';
import type { Incoming } from './answers';

/**
 * Writes the document into a new file beside its own, and sends the page there. No file is ever replaced. It keeps its format:
 * the page could not go on in any other one that we write.
 */
export async function saveAs({ request, session, view }: Incoming): Promise<void> {
  if (view.permission !== 'edit') {
    view.send('error: cmd=saveas kind=saveasfailed');
    return;
  }
  session.finishWriting(view);
  const wanted = decodeOrKeep(request.textOf('url').replace(/^wopi:/, ''));
  const [, stem] = /(?:^|[/\\.])([^./\\][^/\\]*?)(?:\.[^./\\]*)?$/.exec(wanted) ?? [];
  try {
    if (!stem) throw new Error(`There is no name in "${wanted}".`);
    const name = await session.writeCopy(stem);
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
