const namespace = 'http://www.w3.org/2000/svg';

/** The line from the selected thread to what it is about. */
export class Connector {
  private readonly element = document.createElementNS(namespace, 'svg');
  private readonly line = document.createElementNS(namespace, 'line');
  private start = 0;
  private end = 0;

  constructor(private readonly column: HTMLElement) {
    const { element, line } = this;
    element.id = 'comment-arrow-container';
    element.setAttribute('version', '1.1');
    line.id = 'comment-arrow-line';
    line.setAttribute('stroke', 'darkblue');
    line.setAttribute('stroke-width', '1');
    element.append(line);
  }

  /** In core pixels, counted from the column's corner: from a place in the document to the boxes, at one height. */
  show(startX: number, endX: number, y: number): void {
    this.start = startX;
    this.end = endX;
    const height = String(Math.floor(y / app.dpiScale));
    this.line.setAttribute('x2', String(Math.floor(endX / app.dpiScale)));
    this.line.setAttribute('y1', height);
    this.line.setAttribute('y2', height);
    this.column.append(this.element);
  }

  /** The document has moved sideways, and the column has not. */
  scrollTo(leftCorePixels: number): void {
    const start = this.start - leftCorePixels;
    // What the thread is about may lie out of sight behind the boxes, and no line leads there.
    const inSight = this.end < 0 ? Math.max(start, this.end) : Math.min(start, this.end);
    this.line.setAttribute('x1', String(Math.floor(inSight / app.dpiScale)));
  }

  hide(): void {
    this.element.remove();
  }
}
