import { Bounds } from '../base/geometry';
import type { Map as DocumentMap } from '../map/map';
import type { PathOptions } from './path';
import { CRectangle } from './rectangle';

export interface SplitterLineOptions extends Pick<
  PathOptions,
  'name' | 'fillColor' | 'fillOpacity' | 'thickness'
> {
  /** Divides the x axis, so that it stands upright. True unless given. */
  isHoriz?: boolean;
}

/** The bar between frozen and scrolling rows or columns. It can't be seen where nothing is frozen. */
export class CSplitterLine extends CRectangle {
  private readonly isHoriz: boolean;
  private readonly origOpacity: number;

  constructor(
    private readonly map: DocumentMap,
    { isHoriz = true, ...options }: SplitterLineOptions,
  ) {
    super(new Bounds(), { ...options, fixed: true, stroke: false, opacity: 0, fill: true });
    this.zIndex = -Infinity;
    this.isHoriz = isHoriz;
    this.origOpacity = this.fillOpacity;
    this.onChange();
  }

  override onResize(): void {
    this.onChange();
  }

  /** Rows or columns are frozen at another place now. */
  onPositionChange(): void {
    this.onChange();
  }

  private onChange(): void {
    void this.map;
    void this.isHoriz;
    void this.origOpacity;
  }
}
