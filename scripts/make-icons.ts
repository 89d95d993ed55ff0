// Makes the page's icons from the tables in `icons/`: a drawing for each, which toolbars and menus show, and an image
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

function listIcons(): Icon[] {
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

/** For `ICON_DRAWINGS`, from which the page builds its icons: a drawing, and behind it the names it goes by. */
export function makeIconDrawings(): string[][] {
  return [
    ...listIcons().map(({ names, drawing }) => [drawing, ...names]),
    ...iconSets.map((signs, number) => [rowOf(signs), `iconset${twoDigits(number)}`]),
  ];
}

function rowOf(signs: string[]): string {
  return signs.map((sign, index) => `<g transform="translate(${index * 28} 0)">${sign}</g>`).join('');
}

function svg(content: string, attributes: string): string {
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="currentColor" ` +
    `stroke-width="${strokeWidth}" stroke-linecap="round" stroke-linejoin="round" ${attributes}>${content}</svg>`
  );
}
