export type Rectangle = [x: number, y: number, width: number, height: number];
export class Point {
  constructor(
    public x: number,
    public y: number,
  ) {}
}
export class Bounds {}
export const simpleCrs = {};
