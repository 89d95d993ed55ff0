import type { Map } from '../map/map';

export class UIManager {
  constructor(readonly map: Map) {}
}
