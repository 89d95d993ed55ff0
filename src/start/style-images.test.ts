/*
 * Runs `rebaseStyleImages` over a made-up list of style sheets and reads the rewritten rules back
 * from the real sheet behind it. Covered are a plain rule, one nested in a media query, and an
 * absolute address that must stay.
 */
import { expect, test } from 'vitest';
import { rebaseStyleImages } from './style-images';

test('lets relative images of a sheet point at its own folder', () => {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`
    .a { background-image: url("images/a.svg") !important }
    @media screen { .b { background: url("images/b.svg") } }
    .c { background-image: url("https://elsewhere/images/c.svg") }`);
  // Has no rules to walk, so it fails; standing first, it shows that the loop goes on to the next
  // sheet.
  const foreign = { href: 'https://foreign/style.css' };
  const own = { href: 'https://server/browser/v1/bundle.css', cssRules: sheet.cssRules };
  // Hides the inherited property until the deletion below, which `configurable` permits.
  Object.defineProperty(document, 'styleSheets', { value: [foreign, own], configurable: true });
  rebaseStyleImages();
  Reflect.deleteProperty(document, 'styleSheets');

  const [a, media, c] = sheet.cssRules;
  const folder = 'https://server/browser/v1/images';
  expect(a!.cssText).toContain(`url("${folder}/a.svg") !important`);
  expect((media as CSSMediaRule).cssRules[0]!.cssText).toContain(`url("${folder}/b.svg")`);
  expect(c!.cssText).toContain('url("https://elsewhere/images/c.svg")');
});
