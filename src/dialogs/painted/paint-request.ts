import type { Area } from './window-message';

/** Asks the core for the picture of an area, given in CSS pixels. */
export function requestPaint(id: number | string, { x, y, width, height }: Area): void {
  if (!width || !height) return;
  const scale = app.roundedDpiScale;
  const rectangle = [x, y, width, height].map((pixels) => pixels * scale).join(',');
  app.socket?.sendMessage(`paintwindow ${id} rectangle=${rectangle} dpiscale=${scale}`);
}
