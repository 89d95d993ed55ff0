import { productName } from '../../base/product-name';

const stubTitle = 'Stub HTML Message';
const stubMarker = `<title>${stubTitle}</title>`;

/**
 * The HTML that we put on the system's clipboard. Its origin names the clipboard on the server that holds the real
 * content, so that a paste anywhere in our documents can fetch that.
 */
export function wrapBody(origin: string, body: string, isStub = false): string {
  return [
    '<!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.0 Transitional//EN">',
    '<html>',
    '  <head>',
    ...(isStub ? [`    ${stubMarker}`] : []),
    '    <meta http-equiv="content-type" content="text/html; charset=utf-8"/>',
    `    <meta name="origin" content="${encodeURIComponent(origin)}"/>`,
    '  </head>',
    `${body}</html>`,
  ].join('\n');
}

export function wrapText(origin: string, text: string): string {
  return wrapBody(origin, `<body>${escapeHtml(text)}</body>`);
}

/** For content that is only on the server. Other programs show the text, and it says what to do. */
export function contentStub(origin: string): string {
  const hint = _("To paste outside %productName, please first click the 'download' button");
  return wrapStub(origin, hint.replace('%productName', productName));
}

/** It names no place on the server, which would give the content to everybody. */
export function disabledCopyStub(origin: string): string {
  return wrapStub(origin, _('Copying from the document disabled'));
}

export function isStub(html: string): boolean {
  return html.includes(stubMarker);
}

/** The text of a stub does not say where the content is. */
export function isTextOfStub(text: string): boolean {
  return text.startsWith(stubTitle);
}

function wrapStub(origin: string, text: string): string {
  const body = `  <body lang="en_US" dir="ltr">\n    <p>${escapeHtml(text)}</p>\n  </body>\n`;
  return wrapBody(origin, body, true);
}

export function escapeHtml(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
