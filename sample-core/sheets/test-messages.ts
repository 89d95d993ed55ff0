import { readPlace } from './model/places';

/** What pages send, for cells of the usual size at a zoom of 100 %. */
export function click(name: string, modifier = 0): string[] {
  const place = pointIn(name);
  const rest = `count=1 buttons=1 modifier=${modifier}`;
  return [`mouse type=buttondown ${place} ${rest}`, `mouse type=buttonup ${place} ${rest}`];
}

export function pointIn(name: string): string {
  const { column, row } = readPlace(name)!;
  return `x=${column * 1275 + 600} y=${row * 255 + 120}`;
}

/** 0 is the document. */
export function type(text: string, window = 0): string {
  return `textinput id=${window} text=${encodeURIComponent(text)}`;
}

export function press(key: number, window = 0): string {
  return `${window === 0 ? 'key' : `windowkey id=${window}`} type=input char=0 key=${key}\n`;
}
