import type { CanvasPath } from './path';

/** Paths that come and go together. A group is no path itself. */
export class PathGroup {
  constructor(private readonly paths: CanvasPath[] = []) {}

  forEach(callback: (path: CanvasPath) => void): void {
    for (const path of this.paths) callback(path);
  }

  push(path: CanvasPath): void {
    this.paths.push(path);
  }
}
