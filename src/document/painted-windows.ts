import type { Map } from '../map/map';

/** Hands the windows that the core paints to the dialogs. */
export class PaintedWindows {
  constructor(private readonly map: Map) {}

  onDialogPaintMsg(_message: string, _image?: ImageBitmap): void {}
  onDialogMsg(_message: string): void {}
}
