import { Switchable } from '../base/switchable';
import type { DocumentMap } from './map';

/** What is plugged into the map, and can be switched on and off there. */
export abstract class Handler extends Switchable {
  constructor(protected readonly map: DocumentMap) {
    super();
  }
}
