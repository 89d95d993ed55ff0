/** In CSS pixels; there are more of them on a sharp screen. What was drawn stays until the core paints it anew. */
export function setCanvasSize(canvas: HTMLCanvasElement, width: number, height: number): void {
  canvas.style.width = `${width}px`;
  canvas.style.height = `${height}px`;
  const [coreWidth, coreHeight] = [width * app.roundedDpiScale, height * app.roundedDpiScale];
  if (canvas.width === coreWidth && canvas.height === coreHeight) return;
  const before = canvas.isConnected && canvas.width > 0 && canvas.height > 0 ? copyOf(canvas) : undefined;
  canvas.width = coreWidth;
  canvas.height = coreHeight;
  if (before) canvas.getContext('2d')?.drawImage(before, 0, 0);
}

function copyOf(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const copy = document.createElement('canvas');
  copy.width = canvas.width;
  copy.height = canvas.height;
  copy.getContext('2d')?.drawImage(canvas, 0, 0);
  return copy;
}
