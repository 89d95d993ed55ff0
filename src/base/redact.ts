const hidden = '***';

/**
 * The token or header in an address. Addresses are put into other addresses, so "=" may be "%3D" or "%253D". An apostrophe
 * does not end the value, since no encoding changes it.
 */
const plainParameter = /(access_token|access_header|[?&;]Tag)=[^&\s"<>]*/gi;
const encodedParameter =
  /(access_token|access_header|%(?:25)*(?:26|3F)Tag)%(?<depth>(?:25)*)3D(?:(?!%\k<depth>26)[^&\s"<>/])*/gi;

/** "access_token" or "access_header" inside an address that is written in hexadecimal. */
const hexadecimalAddress = /0x[0-9a-f]*6163636573735f(?:746f6b656e|686561646572)[0-9a-f]*/g;

/** The password of a load request goes out nearly as typed: only a blank ends it. */
const password = /password=\S*/g;

/** The windows that the core paints ask for passwords, too. The document is window 0. */
const typedIntoWindow = /(textinput id=(?!0 )\S+ text=)\S*/g;

/** The access token that replaces an expired one. */
const renewedToken = /resetaccesstoken \S+/g;

/** What the core needs to sign a document, in JSON. */
const signingSecret = /("(?:privateKey|token)"\s*:\s*)"(?:[^"\\]|\\.)*"/g;

const clipboardKey = /clipboardkey:\s*\S+/g;

/** The polling channel's session stands in its request addresses, and in the answer that opens it. */
const sessionInAddress = /\/[^/\s]+(?=\/(?:write|close)\/\d)/g;
const sessionInAnswer = /got session: \S+/g;

/** Hides tokens, passwords, keys and session ids in whatever is logged, traced or shown about a connection. */
export function redact(text: string): string {
  return text
    .replace(hexadecimalAddress, `0x${hidden}`)
    .replace(encodedParameter, `$1%$<depth>3D${hidden}`)
    .replace(plainParameter, `$1=${hidden}`)
    .replace(password, `password=${hidden}`)
    .replace(typedIntoWindow, `$1${hidden}`)
    .replace(renewedToken, `resetaccesstoken ${hidden}`)
    .replace(signingSecret, `$1"${hidden}"`)
    .replace(clipboardKey, `clipboardkey: ${hidden}`)
    .replace(sessionInAddress, `/${hidden}`)
    .replace(sessionInAnswer, `got session: ${hidden}`);
}
