// Makes the page's icons from the tables in `icons/`: a class for each, which toolbars and menus use, and an image
// for each command, which the widgets of dialogs and of the phone's panel show.
import { readFileSync } from 'node:fs';
import { drawings } from './icons/drawings';
import { iconSets } from './icons/icon-sets';
import { icons, images } from './icons/names';
import { glyph, strokeWidth, twoDigits } from './icons/pen';
import { imageShapes, shapes } from './icons/shapes';

interface Icon {
  names: string[];
  drawing: string;
}

export function listIcons(): Icon[] {
  return [
    ...Object.entries(icons).map(([name, names]) => ({
      names: names.split(' ').map(encodeName),
      drawing: draw(name),
    })),
    ...Object.entries(shapes).map(([name, drawing]) => ({ names: [name], drawing })),
  ];
}

/** As the widgets do it when they make an image's address from a command with arguments. */
function encodeName(name: string): string {
  return encodeURIComponent(name.replaceAll('+', ' ')).replaceAll('%', '').toLowerCase();
}

function draw(name: string): string {
  return drawings[name] ?? shapes[name] ?? glyph(name);
}

export function makeIconImages(): [path: string, content: string][] {
  const [, textColour] = /--color-text: (#\w+);/.exec(readFileSync('page/styles/tokens.css', 'utf8'))!;
  const allImages = [
    ...listIcons().flatMap(({ names, drawing }) => names.map((name) => [`lc_${name}`, drawing] as const)),
    ...Object.entries(imageShapes),
    ...Object.entries(images).map(([name, drawing]) => [name, draw(drawing)] as const),
  ];
  return [
    ...allImages.map(([name, drawing]): [string, string] => [
      `images/${name}.svg`,
      svg(drawing, `color="${textColour}"`),
    ]),
    ['images/icons-license.txt', readFileSync('node_modules/lucide-static/LICENSE', 'utf8')],
  ];
}

export function makeIconSheet(): string {
  const rules = listIcons().map(({ names, drawing }) => makeRule(names, svg(drawing)));
  const setRules = iconSets.map((signs, number) => makeRule([`iconset${twoDigits(number)}`], rowOf(signs)));
  return ['/* Icons: see images/icons-license.txt. */', ...rules, ...setRules].join('\n');
}

/** The drawings are in the sheet itself: the phone app's page may not take masks from files. */
function makeRule(names: string[], image: string): string {
  const content = image.replaceAll('"', "'").replaceAll('#', '%23');
  return `${names.map((name) => `.icon-${name}`).join()}{--icon:url("data:image/svg+xml,${content}")}`;
}

function rowOf(signs: string[]): string {
  const row = signs.map((sign, index) => `<g transform="translate(${index * 28} 0)">${sign}</g>`).join('');
  return svg(row, '', signs.length * 28 - 4);
}

function svg(content: string, attributes = '', width = 24): string {
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 24" fill="none" stroke="currentColor" ` +
    `stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round" ${attributes}>${content}</svg>`
  );
}
