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
