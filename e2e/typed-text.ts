/** What a key makes of a text, with "|" for the caret. */
export function write(text: string, key: string): string {
  if (key === 'ArrowLeft') return text.replace(/([^])\|/, '|$1');
  if (key === 'ArrowRight') return text.replace(/\|([^])/, '$1|');
  if (key === 'Home') return text.replace(/(.*)\|/, '|$1');
  if (key === 'End') return text.replace(/\|(.*)/, '$1|');
  if (key === 'Backspace') return text.replace(/[^]?\|/, '|');
  return text.replace('|', `${key === 'Enter' ? '\n' : key}|`);
}
