/** A page that holds the text, each of its lines as a paragraph. */
export function writeHtml(text: string): string {
  const paragraphs = text.split('\n').map((line) => `<p>${escape(line) || '<br/>'}</p>`);
  return [
    '<!DOCTYPE HTML>',
    '<html>',
    '<head>',
    '<meta http-equiv="content-type" content="text/html; charset=utf-8"/>',
    '<style>p { margin: 0; white-space: pre-wrap }</style>',
    '</head>',
    '<body>',
    ...paragraphs,
    '</body>',
    '</html>',
  ].join('\n');
}

/** The text that a page shows, as far as one can tell without laying it out. */
export function readHtml(html: string): string {
  const body = html.replace(/<(head|style|script|title)\b[\s\S]*?<\/\1\s*>|<!--[\s\S]*?-->/gi, '');
  return body
    .replace(/\s+/g, ' ')
    .replace(/ ?<br\b[^>]*>(?=\s*<\/(?:p|div|li|h\d)\s*>)/gi, '')
    .replace(/ ?<(?:br\b[^>]*|\/(?:p|div|li|h\d|tr)\s*)> ?/gi, '\n')
    .replace(/<[^>]*>/g, '')
    .replace(/&(?:#(\d+)|#x([0-9a-f]+)|([a-z]+));/gi, decodeReference)
    .replace(/^ | $|\n$/g, '');
}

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

function escape(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
