import { readNumber } from '../read-number';

const twipsPerCentimetre = 567;

/** In centimetres, as fields show it; empty for several lengths. */
export function writeLength(twips: number | undefined): string {
  return twips === undefined ? '' : String(Math.round((twips / twipsPerCentimetre) * 100) / 100);
}

/** In twips, and no longer than makes sense on a page. */
export function readLength(centimetres: string): number {
  return Math.round(Math.max(0, Math.min(readNumber(centimetres) || 0, 15)) * twipsPerCentimetre);
}
