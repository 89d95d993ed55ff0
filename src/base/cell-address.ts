import { limitNumber } from './core-numbers';
import { readWholeNumbers } from './geometry';

/** What the sheet calls its columns, counted from 1: A to Z, then AA and so on. */
export function columnLetters(column: number): string {
  let letters = '';
  for (let rest = column; rest > 0; rest = Math.floor((rest - 1) / 26))
    letters = String.fromCharCode(65 + ((rest - 1) % 26)) + letters;
  return letters;
}

export function columnNumber(letters: string): number {
  return [...letters].reduce((number, letter) => 26 * number + letter.charCodeAt(0) - 64, 0);
}

/** "B12" for the cell in the second column and the twelfth row, which are counted from 0. */
export function addressOf({ x, y }: { x: number; y: number }): string {
  return `${columnLetters(x + 1)}${y + 1}`;
}

/** "B" of the cell "B12". */
export function columnOfAddress(text: string): string {
  return text.replace(/\d/g, '');
}

/** 12 of the cell "B12"; not a number where there is no digit. */
export function rowOfAddress(text: string): number {
  return limitNumber(Number.parseInt(readWholeNumbers(text).join(''), 10));
}
