/** Takes a decimal point and a comma alike; NaN for what is no number. */
export function readNumber(text: string): number {
  return text.trim() === '' ? Number.NaN : Number(text.replace(',', '.'));
}
