import type { Permission } from './shared/view';

/** What goes wrong with a document, so that one can see how the page takes it. */
export interface Trouble {
  /** Told on the start page. */
  hint: string;
  /** Sent in answer to every load. */
  error?: string;
  /** So many loads of a page are turned away first, as while the document is still closing. */
  loadsWhileClosing?: number;
  password?: { word: string; neededTo: 'to-view' | 'to-modify' };
  isReadOnly?: boolean;
  /** Nothing of it may go to other documents or programs. */
  forbidsCopying?: boolean;
  /** The server is, and its administrators hear of it. */
  isOutdated?: boolean;
}

export const troubles = new Map<string, Trouble>([
  ['Read only.txt', { hint: 'Can be read, not changed', isReadOnly: true }],
  [
    'Not to be copied.txt',
    { hint: 'What one copies can only be pasted into it again', forbidsCopying: true },
  ],
  ['Slides to read.slides', { hint: 'Can be read, one slide below the other', isReadOnly: true }],
  [
    'Password to view.txt',
    { hint: 'Opens with the password “secret”', password: { word: 'secret', neededTo: 'to-view' } },
  ],
  [
    'Password to edit.txt',
    {
      hint: 'Without the password “secret” you can only read',
      password: { word: 'secret', neededTo: 'to-modify' },
    },
  ],
  ['Old server.txt', { hint: 'Asks administrators to update the server', isOutdated: true }],
  ['Still closing.txt', { hint: 'Opens at the third try', loadsWhileClosing: 2 }],
  ['Always closing.txt', { hint: 'Never opens', loadsWhileClosing: Infinity }],
  ['Refused.txt', { hint: 'Damaged or of an unknown kind', error: 'error: cmd=load kind=faileddocloading' }],
  ['Too slow.txt', { hint: 'Takes too long to load', error: 'error: cmd=load kind=docloadtimeout' }],
  ['Storage away.txt', { hint: 'The storage does not answer', error: 'error: cmd=storage kind=loadfailed' }],
  ['Unknown host.txt', { hint: 'The host is not allowed', error: 'error: cmd=internal kind=unauthorized' }],
  ['Disk full.txt', { hint: 'No space left on the server', error: 'error: cmd=internal kind=diskfull' }],
  [
    'Too many users.txt',
    { hint: 'The service is full', error: 'error: cmd=socket kind=hardlimitreached params=10,20' },
  ],
  ['Out of service.txt', { hint: 'The service is down', error: 'error: cmd=socket kind=serviceunavailable' }],
]);

/** What a page may do with a document, or the error that it gets instead. */
export function admit(
  documentName: string,
  password: string,
  earlierLoads: number,
): { permission: Permission; error?: undefined } | { error: string } {
  const trouble = troubles.get(documentName);
  if (trouble?.error) return { error: trouble.error };
  if (earlierLoads < (trouble?.loadsWhileClosing ?? 0)) return { error: 'error: cmd=load kind=docunloading' };
  if (trouble?.isReadOnly) return { permission: 'readonly' };
  if (!trouble?.password || password === trouble.password.word) return { permission: 'edit' };

  const { neededTo } = trouble.password;
  if (password) return { error: 'error: cmd=load kind=wrongpassword' };
  // Whoever was asked and comes without one has chosen to read only.
  if (neededTo === 'to-modify' && earlierLoads > 0) return { permission: 'readonly' };
  return { error: `error: cmd=load kind=passwordrequired:${neededTo}` };
}
