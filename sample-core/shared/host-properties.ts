import { troubles } from '../troubles';
import type { DocumentSession } from './document-session';
import type { View } from './view';

/** What the storage behind a host page says about a document, which here is this core itself. */
export function hostPropertiesOf({ file }: DocumentSession, { permission, documentAddress }: View): object {
  return {
    BreadcrumbDocName: file.name,
    // Pages ask before they edit plain text, and who tries them out wants to write at once. They don't know it in capitals.
    BaseFileName: file.name.replace(/\.txt$/, '.TXT'),
    DisableCopy: troubles.get(file.name)?.forbidsCopying ?? false,
    DisableInactiveMessages: false,
    UserCanNotWriteRelative: permission !== 'edit',
    SupportsRename: true,
    UserCanRename: permission === 'edit',
    ...(isHosted(documentAddress) && {
      PostMessageOrigin: otherNameOf(new URL(documentAddress).origin),
      EnableShare: true,
      EnableInsertRemoteImage: true,
    }),
  };
}

/** Our host page opens documents under an address of their own. It offers more than a page by itself can. */
const hostedFolder = '/hosted/';

function isHosted(address: string): boolean {
  return URL.canParse(address) && new URL(address).pathname.startsWith(hostedFolder);
}

/** This computer has two names, and browsers take what they lead to for two servers. */
export function otherNameOf(origin: string): string {
  return origin.includes('//localhost')
    ? origin.replace('//localhost', '//127.0.0.1')
    : origin.replace(/\/\/(127\.0\.0\.1|\[::1\])/, '//localhost');
}
