/*
 * Holds a fixed set of start conditions and fires one 'statusindicator' event when the last of
 * them is struck off. Map events strike off four of them; 'statusindicatorfinish' has no listener
 * here and has to come through a call of meet().
 */
import type { DocumentMap } from './map';

export type StartCondition =
  'doclayerinit' | 'statusindicatorfinish' | 'StyleApply' | 'CharFontName' | 'updatepermission';

/** Knows when everything has come that the page needs before the user can work, in whatever order it comes. */
export class StartConditions {
  private readonly missing = new Set<StartCondition>([
    'doclayerinit',
    'statusindicatorfinish',
    'StyleApply',
    'CharFontName',
    'updatepermission',
  ]);

  constructor(private readonly map: DocumentMap) {
    map.on('doclayerinit', () => this.meet('doclayerinit'));
    map.on('updatepermission', () => this.meet('updatepermission'));
    map.on('updatetoolbarcommandvalues', ({ commandName }) => {
      if (commandName === '.vyn:StyleApply') this.meet('StyleApply');
      if (commandName === '.vyn:CharFontName') this.meet('CharFontName');
    });
  }

  get areMet(): boolean {
    return this.missing.size === 0;
  }

  meet(condition: StartCondition): void {
    // Set.delete returns false for a condition that was met before, so a repeated event can't
    // announce completion a second time.
    if (!this.missing.delete(condition) || !this.areMet) return;
    this.map.fire('statusindicator', { statusType: 'initializationcomplete' });
  }
}
