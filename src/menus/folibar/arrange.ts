/** What can only be told once the tools are there. */
export function arrange(container: HTMLElement): void {
  for (const label of container.querySelectorAll('.has-label:not(.inline) .vynlabel'))
    label.textContent = breakInTwo(label.textContent);
  // Groups may have lost all their tools. The innermost come first.
  for (const box of [...container.querySelectorAll('.cell, .row, .vertical')].toReversed())
    if ([...box.children].every(isBlank)) box.classList.add('is-blank');
}

function isBlank({ classList }: Element): boolean {
  return classList.contains('is-blank') || classList.contains('restricted-item');
}

/** Below a large icon there is room for two lines. They are as short as they can be, since nothing else can break. */
export function breakInTwo(text: string): string {
  const hasBlanks = !/[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text);
  const words = hasBlanks ? text.split(/\s+/) : splitIntoWords(text);
  // A hyphen lets a line break even before a space that does not: only a joiner between them holds "Kopf- und".
  const join = (line: string[]): string =>
    hasBlanks ? line.join('\u00a0').replaceAll('-\u00a0', '-\u2060\u00a0') : line.join('');
  let best = text;
  let shortest = Infinity;
  for (let count = 1; count < words.length; count += 1) {
    const lines = [words.slice(0, count), words.slice(count)].map(join);
    const length = Math.max(...lines.map((line) => line.length));
    if (length < shortest) [best, shortest] = [lines.join(hasBlanks ? ' ' : '\u200b'), length];
  }
  return best;
}

/** Endings and signs, and pieces of foreign words, which the browser does not know as one. */
const belongsToWordBefore = /^([\p{Script=Hiragana}\p{P}\s]+|[\p{Script=Katakana}ー]{1,2})$/u;

/** Chinese and Japanese have no blanks between words. */
function splitIntoWords(text: string): string[] {
  const words: string[] = [];
  for (const { segment } of new Intl.Segmenter(undefined, { granularity: 'word' }).segment(text))
    if (belongsToWordBefore.test(segment)) words.push((words.pop() ?? '') + segment);
    else words.push(segment);
  return words;
}
