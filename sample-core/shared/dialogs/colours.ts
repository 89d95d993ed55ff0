import type { Widget } from './widgets';

/** For letters and lines. */
export const strongColours: Record<string, string> = {
  Ink: '#1f2328',
  Slate: '#5b6b7b',
  Blue: '#0f6cbd',
  Teal: '#0b7a75',
  Green: '#2b7a3d',
  Gold: '#9a6700',
  Orange: '#b1471b',
  Red: '#c4314b',
  Purple: '#8a3ca8',
};

/** For what lies behind letters. */
export const paleColours: Record<string, string> = {
  White: '#ffffff',
  'Pale Grey': '#eceff3',
  'Pale Blue': '#dbe9f9',
  'Pale Teal': '#d9f0ee',
  'Pale Green': '#dff0e0',
  'Pale Gold': '#fdf0c8',
  'Pale Orange': '#fbe3d6',
  'Pale Red': '#f9dde1',
  'Pale Purple': '#eddff2',
};

/** Colours to choose from. The box around them can be replaced by its id when another one is chosen. */
export function colourChoice(id: string, selected: string | undefined, colours = strongColours): Widget {
  const entries = Object.entries(colours).map(([text, colour]) => ({
    id: colour,
    text,
    image64: pictureOf(colour),
    selected: colour === selected,
  }));
  return { type: 'container', id: `${id}box`, children: [{ type: 'valueset', id, entries }] };
}

function pictureOf(colour: string): string {
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"><circle cx="10" cy="10" r="9" fill="${colour}" stroke="#00000033"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}
