/*
 * Holds the script and style that go into a slideshow's SVG, and the content security policy that
 * admits them by their hashes. The script keeps one index, `shown`: a step hides the old image,
 * reveals the new one and gives pictures to it and its successor. With 3 slides, index 3 is the
 * black page, and a step to 4 starts a timer of 400 ms, which the next call of `show` clears.
 */
import { createHash } from 'node:crypto';

/** Turns the slides of a slideshow. It begins with the one that its address names, and a black page ends it. */
export const player = `
const slides = [...document.querySelectorAll('image')];
let shown = Math.min(Number(new URLSearchParams(location.search).get('StartSlideNumber')) || 0, slides.length - 1);
let leaving;

function show(index) {
  clearTimeout(leaving);
  // One more step from the black page leads back to the editor, which must not get the steps that are one too many.
  if (index > slides.length) {
    leaving = setTimeout(end, 400);
    return;
  }
  slides[shown]?.setAttribute('display', 'none');
  shown = Math.max(0, index);
  slides[shown]?.removeAttribute('display');
  // The next one is ready by the time that it is wanted.
  for (const slide of slides.slice(shown, shown + 2))
    if (!slide.hasAttribute('href')) slide.setAttribute('href', slide.dataset.picture);
}

function end() {
  parent.postMessage('slideshow-end', '*');
}

const keys = {
  Escape: end,
  Home: () => show(0),
  End: () => show(slides.length - 1),
};
for (const key of ['ArrowRight', 'ArrowDown', 'PageDown', 'Enter', ' ']) keys[key] = () => show(shown + 1);
for (const key of ['ArrowLeft', 'ArrowUp', 'PageUp', 'Backspace']) keys[key] = () => show(shown - 1);

addEventListener('keydown', (event) => {
  if (event.ctrlKey || event.altKey || event.metaKey || !Object.hasOwn(keys, event.key)) return;
  event.preventDefault();
  keys[event.key]();
});
addEventListener('click', () => show(shown + 1));
show(shown);
// Until then, one sees the picture with which the editor begins the show.
addEventListener('load', () => (document.documentElement.style.background = '#000'));
`;

/**
 * Must stand in the style element character for character, since a single added space would change
 * its hash and the browser would refuse it.
 */
export const styles = 'svg { position: fixed; width: 100%; height: 100%; cursor: default; }';

/** Only the player may run, and nothing but the images in the file is loaded. */
export const slideshowPolicy = [
  'sandbox allow-scripts allow-popups',
  "default-src 'none'",
  'img-src data:',
  `style-src ${hashOf(styles)}`,
  `script-src ${hashOf(player)}`,
].join('; ');

/**
 * Gives a source expression for the policy. The single quotes belong to it: without them, a
 * browser would not read it as a hash.
 */
function hashOf(text: string): string {
  return `'sha256-${createHash('sha256').update(text).digest('base64')}'`;
}
