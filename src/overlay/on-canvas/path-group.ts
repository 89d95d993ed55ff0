import type { CPath } from './path';

/** Paths that come and go together. A group is no path itself. */
export class CPathGroup {
  constructor(private readonly paths: CPath[] = []) {}

  forEach(callback: (path: CPath) => void): void {
    for (const path of this.paths) callback(path);
  }

  push(path: CPath): void {
    this.paths.push(path);
  }
}
