/**
 * In CSS pixels; there are more of them on a sharp screen. What was drawn stays until the core paints it anew. Returns
 * whether the core has to do that.
 */
export function setCanvasSize(canvas: HTMLCanvasElement, width: number, height: number): boolean {
  const scaleBefore = canvas.width / Number.parseFloat(canvas.style.width);
  canvas.style.width = `${width}px`;
  canvas.style.height = `${height}px`;
  const [coreWidth, coreHeight] = [width * app.roundedDpiScale, height * app.roundedDpiScale];
  if (canvas.width === coreWidth && canvas.height === coreHeight) return false;
  const before = canvas.isConnected && canvas.width > 0 && canvas.height > 0 ? copyOf(canvas) : undefined;
  canvas.width = coreWidth;
  canvas.height = coreHeight;
  if (!before) return true;
  const growth = app.roundedDpiScale / scaleBefore;
  canvas.getContext('2d')?.drawImage(before, 0, 0, before.width * growth, before.height * growth);
  return true;
}

function copyOf(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const copy = document.createElement('canvas');
  copy.width = canvas.width;
  copy.height = canvas.height;
  copy.getContext('2d')?.drawImage(canvas, 0, 0);
  return copy;
}
