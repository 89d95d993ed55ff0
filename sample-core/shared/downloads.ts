import { randomBytes } from 'node:crypto';

/** A file that a page asked for, and is about to fetch. */
export interface Download {
  name: string;
  content: Buffer;
}

const downloads = new Map<string, Download>();
const mostAtOnce = 20;

/** Gives the id by which the page finds it. Only the latest ones are kept. */
export function offerDownload(download: Download): string {
  const id = randomBytes(12).toString('hex');
  downloads.set(id, download);
  const [oldest] = downloads.keys();
  if (downloads.size > mostAtOnce && oldest !== undefined) downloads.delete(oldest);
  return id;
}

export function findDownload(id: string): Download | undefined {
  return downloads.get(id);
}
