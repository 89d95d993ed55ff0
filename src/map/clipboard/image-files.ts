import { stripHTML } from './plain-text';

/** The images among the files of a transfer, which can be asked for them only while its event is handled. */
export function imageFilesOf(transfer: DataTransfer): File[] {
  return [...transfer.files].filter((file) => file.type.includes('image'));
}

/** Text and bytes must go out as one message. */
export function messageWith(file: File): Promise<ArrayBuffer> {
  return new Blob([`paste mimetype=${file.type}\n`, file]).arrayBuffer();
}

/** A copied picture also comes as HTML with its address alone, and any file as a text with its name or path. */
export function isOnlyNaming(transfer: DataTransfer, html: string): boolean {
  if (html) return imageFilesOf(transfer).length > 0 && html.includes('<img') && !stripHTML(html).trim();
  const names = [...transfer.files].map(({ name }) => name);
  const lines = transfer
    .getData('text/plain')
    .trim()
    .split(/[\r\n]+/);
  return lines.every((line) => names.includes(line.split(/[/\\]/).at(-1)!));
}
