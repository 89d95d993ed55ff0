import type { Format, TrackedChange } from '../../shared/format';

/** How letters look that have come, or are to go, in the colour of who did it. */
export function changeLook({ kind, author }: TrackedChange): Format {
  const colour =
    colours[[...author].reduce((sum, letter) => sum + letter.charCodeAt(0), 0) % colours.length]!;
  return { color: colour, ...(kind === 'insert' ? { underline: 'single' } : { strikeout: true }) };
}

const colours = ['#0f6cbd', '#b1471b', '#2b7a3d', '#8a3ca8', '#a3195b'];
