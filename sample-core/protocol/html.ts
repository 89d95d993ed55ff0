/**
 * A page with a piece of a document. By the address of the clipboard that it comes from, whoever pastes it can fetch all
 * that we have of it.
 */
export function writeHtml(body: string, clipboardAddress: string): string {
  return [
    '<!DOCTYPE HTML>',
    '<html>',
    '<head>',
    '<meta http-equiv="content-type" content="text/html; charset=utf-8"/>',
    `<meta name="origin" content="${encodeURIComponent(clipboardAddress)}"/>`,
    '</head>',
    '<body>',
    body,
    '</body>',
    '</html>',
  ].join('\n');
}

/** For texts and for values of attributes. */
export function escapeMarkup(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}

/** The text that a page shows, as far as one can tell without laying it out. */
export function readHtml(html: string): string {
  let text = '';
  // A line ends when something comes behind it, however many elements end or begin in between.
  let owesLineEnd = false;
  const payLineEnd = (): void => {
    if (owesLineEnd) text += '\n';
    owesLineEnd = false;
  };
  const body = html.replace(/<(head|style|script)\b.*?<\/\1\s*>|<!--.*?-->/gis, '');
  for (const [, element = '', words = ''] of body.matchAll(/<[/!]?([a-z]\w*)[^>]*>|([^<]+|<)/gi)) {
    if (element.toLowerCase() === 'br') {
      payLineEnd();
      owesLineEnd = true;
    } else if (blocks.test(element)) owesLineEnd ||= text !== '';

    const isBehindBlank = owesLineEnd || /^$|\s$/.test(text.slice(-1));
    const shownWords = words.replace(/[ \t\r\n\f]+/g, ' ').slice(isBehindBlank && /^\s/.test(words) ? 1 : 0);
    if (!shownWords) continue;
    payLineEnd();
    text += shownWords.replace(/&(?:#(\d+)|#x([0-9a-f]+)|([a-z]+));/gi, decodeReference);
  }
  return text;
}

const blocks = /^(p|div|h\d|[uo]l|li|table|tr|pre|blockquote|section|article)$/i;

const names = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
]);

function decodeReference(reference: string, decimal?: string, hexadecimal?: string, name?: string): string {
  if (name) return names.get(name.toLowerCase()) ?? reference;
  const code = decimal ? Number(decimal) : Number.parseInt(hexadecimal ?? '', 16);
  return code <= 0x10ffff ? String.fromCodePoint(code) : reference;
}
