export interface Size {
  width: number;
  height: number;
}

/** In twips, 1440 to the inch, like everything that pages and core tell each other about places. */
export interface Rectangle extends Size {
  x: number;
  y: number;
}

/** At a zoom of 100 %. */
export const twipsPerPixel = 15;

/** The smallest rectangle that holds both. */
export function hull(a: Rectangle, b: Rectangle): Rectangle {
  const x = Math.min(a.x, b.x);
  const y = Math.min(a.y, b.y);
  return {
    x,
    y,
    width: Math.max(a.x + a.width, b.x + b.width) - x,
    height: Math.max(a.y + a.height, b.y + b.height) - y,
  };
}

export function writeRectangle({ x, y, width, height }: Rectangle): string {
  return `${x}, ${y}, ${width}, ${height}`;
}
