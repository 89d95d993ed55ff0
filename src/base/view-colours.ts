/** One dark colour for each view, in the order of their ids; the tenth view starts over. */
const viewColours = [
  0xc69200, 0x0646a2, 0x579d1c, 0x692b9d, 0xc5000b, 0x008080, 0x8c8400, 0x35556b, 0xd17600,
] as const;

/** View ids start at -1. */
export function colourOfView(viewId: number): number {
  return viewColours[(viewId + 1) % viewColours.length]!;
}

/** For style rules, such as "#0646a2". */
export function toHexColour(colour: number): string {
  return `#${colour.toString(16).padStart(6, '0').slice(-6)}`;
}
