/*
 * Runs `sanitiseSvg` on small hand-made pictures and checks its outcomes: harmless content comes
 * back unchanged, harmful elements and attributes vanish while the rest stays, and a broken or too
 * costly picture gives undefined. It needs the DOM of a browser, since the sanitiser parses with
 * `DOMParser` and reads styles back.
 */
import { expect, test, vi } from 'vitest';
import { sanitiseSvg } from './sanitise-svg';

/**
 * The root declares `xlink`, because XML with an undeclared prefix doesn't parse. `attributes` has
 * to begin with its own blank.
 */
const svg = (content: string, attributes = '') =>
  `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"${attributes}>${content}</svg>`;
const pixel = 'data:image/png;base64,iVBORw0KGgo=';

test('keeps what draws', () => {
  const drawing = svg(
    '<defs><linearGradient id="sky"><stop offset="0" stop-color="rgb(1,2,3)"/></linearGradient></defs>' +
      '<g transform="translate(1 2)"><path d="M0 0L9 9" fill="url(#sky)" style="stroke: url(&quot;#sky&quot;);"/>' +
      `<path d="M0 0H90" stroke-dasharray="5 3"/><use xlink:href="#sky"/><image href="${pixel}" width="9"/><text>a &lt; b</text></g>`,
    ' viewBox="0 0 9 9"',
  );
  // Compares the whole markup, so the style above is spelt as the browser writes it back, with the
  // blank after the colon and the last semicolon.
  expect(sanitiseSvg(drawing)?.outerHTML).toBe(drawing);
});

test.each([
  ['a script', '<script>alert(1)</script>'],
  ['foreign content', '<foreignObject><p xmlns="http://www.w3.org/1999/xhtml">x</p></foreignObject>'],
  ['an element of the page', '<img xmlns="http://www.w3.org/1999/xhtml" src="x" onerror="alert(1)"/>'],
  ['a style for the whole page', '<style>@import "https://example.com/x.css"</style>'],
  ['an animation of a link', '<set attributeName="href" to="javascript:alert(1)"/>'],
  ['a filter, which could take minutes', '<filter id="f"><feGaussianBlur stdDeviation="99"/></filter>'],
])('drops %s', (_name, content) => {
  expect(sanitiseSvg(svg(`<g>${content}</g>`))?.innerHTML).toBe('<g xmlns="http://www.w3.org/2000/svg"/>');
});

// One image type has a line break in its middle, which URL parsing drops, so it would read as
// `svg+xml`. In CSS, `u\72l` is another spelling of `url`.
test.each([
  ['<g onclick="alert(1)"/>'],
  ['<a href="javascript:alert(1)"/>'],
  ['<a xlink:href="https://example.com"/>'],
  ['<use href="data:image/svg+xml,x#y"/>'],
  ['<image href="https://example.com/x.png"/>'],
  ['<image href="data:image/svg+xml,x"/>'],
  ['<image href="data:image/s&#10;vg+xml,x"/>'],
  ['<path fill="url(https://example.com/x)"/>'],
  ['<path fill="URL( \'https://example.com/x\')"/>'],
  ['<path filter="blur(99px)"/>'],
  ['<g stroke-dasharray="1"/>'],
  ['<rect stroke-dasharray="1"/>'],
  ['<path vector-effect="non-scaling-stroke"/>'],
  ['<path style="fill: u\\72l(https://example.com/x)"/>'],
  ['<path style="mask: image-set(&quot;https://example.com/x&quot; 1x)"/>'],
])('leaves no attribute of %s', (content) => {
  expect(sanitiseSvg(svg(content))?.firstElementChild?.attributes).toHaveLength(0);
});

test('a style keeps all but filters, and what would draw more than the path tells', () => {
  const path =
    '<path style="filter: blur(99px); fill: red; text-shadow: 0 0 99px red; -webkit-backdrop-filter: blur(99px); ' +
    'd: path(&quot;M0 0H9000&quot;); vector-effect: non-scaling-stroke"/>';
  // The attribute itself passes, since nothing in it loads; the unwanted properties are then
  // removed from the parsed style.
  expect(sanitiseSvg(svg(path))?.firstElementChild?.getAttribute('style')).toBe('fill: red;');
});

test('runs nothing, not even on the picture itself', async () => {
  const run = vi.fn();
  Object.assign(globalThis, { run });
  // The address passes as pixel data but holds no image, so an error event is due if the handler
  // were still there.
  const picture = sanitiseSvg(svg('<image href="data:image/png,x" onerror="run()"/>', ' onload="run()"'))!;
  document.body.append(picture);
  // Load and error events come later than the insertion; without the wait, the check would pass
  // too early.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(run).not.toHaveBeenCalled();
});

test.each([
  ['', ''],
  ['half a picture', svg('<g>').replace('</svg>', '')],
  ['another kind of document', '<html xmlns="http://www.w3.org/1999/xhtml"/>'],
])('gives nothing for %s', (_name, text) => {
  expect(sanitiseSvg(text)).toBeUndefined();
});

/** Each group holds two of the one before. */
const doubling = (use: (id: string) => string): string =>
  Array.from({ length: 40 }, (_, index) => `<g id="g${index + 1}">${use(`#g${index}`).repeat(2)}</g>`).join(
    '',
  );

// Forty doublings come to 2^40 copies, about a million million, against a limit of 100,000. Two
// thousand masks or layers lie far below that as elements, so they are refused only if
// `countExpandedElements` lets each weigh more than one.
test.each([
  ['copies of copies', doubling((id) => `<use href="${id}"/>`)],
  ['masks within masks', doubling((id) => `<path style="mask: url(${id})"/>`)],
  ['thousands of masks', '<path mask="url(#m0)"/>'.repeat(2000)],
  ['thousands of layers', '<g style="mix-blend-mode: multiply"/>'.repeat(2000)],
  ['tiny dashes', '<path d="M0 0H9000" stroke-dasharray="1e-4"/>'],
  ['tiny dashes in a style', '<path d="M0 0H9000" style="stroke-dasharray: 0.0001px 0.0001px"/>'],
  ['dashes of a line that says to be long', '<path d="M0 0H9" pathLength="1e9" stroke-dasharray="1"/>'],
  ['a circle', '<g id="a"><use href="#a"/></g>'],
  [
    'arrows on arrows',
    Array.from(
      { length: 4 },
      (_, index) =>
        `<marker id="m${index + 1}"><path marker-mid="url(#m${index})" d="${'L1 1'.repeat(99)}"/></marker>`,
    ).join(''),
  ],
])('refuses a picture with %s, which no browser could draw in time', (_what, content) => {
  expect(sanitiseSvg(svg(`<path id="g0"/><path id="m0"/>${content}`))).toBeUndefined();
});
