/*
 * Checks that values put into the real app page cannot break out of their places, and that
 * optional markup appears only on request. The template is read by a relative path, so the tests
 * must run from the folder that holds "page". Filled pages are compared with one that has the
 * usual values, not with a stored copy.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { fillPage, type PageSlots } from './fill-page';

const template = readFileSync('page/app.html', 'utf8');

/** The variables as a browser sees them: a script's text ends at the first "</script", wherever that stands. */
function readVariables(page: string): Record<string, unknown> {
  const blocks = page.matchAll(/<script type="application\/json" class="page-variables">(.*?)<\/script/gs);
  return Object.assign({}, ...Array.from(blocks, ([, text]) => JSON.parse(text!) as unknown));
}

test.each([
  '</script><script>alert(1)</script>',
  '<!--<script>',
  `it's "quoted" \\ \u2028 &amp; $& $1 %PAGE_VARIABLES% %BRANDING_CSS%`,
])('the value %j arrives as it is and changes nothing else on the page', (text) => {
  const variables = { accessToken: text, accessHeader: text, welcomeUrl: text, feedbackUrl: text };
  const page = fillPage(template, { variables });
  expect(readVariables(page)).toMatchObject(variables);
  // The same openings of scripts and comments, in the same order, as with the usual values: one
  // "<script" let through would add an entry.
  expect(page.match(/<(script|!--)/g)).toEqual(fillPage(template).match(/<(script|!--)/g));
});

test.each<[string, PageSlots, string]>([
  ['runs from right to left', { rightToLeft: true }, '<html lang="en" dir="rtl">'],
  [
    'takes style sheets of the integrator',
    { brandingStyles: ['a.css?x="><script>'] },
    '<link rel="stylesheet" href="a.css?x=&#34;&#62;&#60;script&#62;">',
  ],
  [
    'has a signing bar with a signing service',
    { variables: { documentSigningURL: 'https://signing.example' } },
    'id="document-signing-bar"',
  ],
])('the page %s only when asked to', (_what, slots, markup) => {
  expect(fillPage(template, slots)).toContain(markup);
  // Without this, markup that the template always holds would pass too.
  expect(fillPage(template)).not.toContain(markup);
});

test('no slot is left open', () => {
  expect(fillPage(template)).not.toMatch(/%[A-Z_]+%/);
});
