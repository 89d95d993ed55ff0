import type { Area } from './window-message';

/** What one drags to make the selection longer or shorter. Places are CSS pixels of the window. */
export class SelectionHandle {
  readonly element = document.createElement('div');
  isDragged = false;
  /** Where it is, or where a drag has left it. */
  place: Place = { x: 0, y: 0 };
  /** Where the selection has put it last. */
  lastPlace: Place = { x: 0, y: 0 };
  rowHeight = 0;

  constructor(readonly type: 'start' | 'end') {
    this.element.className = `text-selection-handle-${type}`;
  }

  get isShown(): boolean {
    return this.element.isConnected;
  }

  moveTo({ x, y }: Place): void {
    this.element.style.left = `${x}px`;
    this.element.style.top = `${y}px`;
  }
}

export interface Place {
  x: number;
  y: number;
}

/** The selected text in the formula's window, with its handles. */
export class TextSelection {
  readonly element = document.createElement('div');
  private readonly rectangles = document.createElement('div');
  /** Lies over the picture, and takes the pointer. */
  readonly layer = document.createElement('div');
  readonly start = new SelectionHandle('start');
  readonly end = new SelectionHandle('end');
  /** The pointer knows better where a dragged handle is to be. */
  isDragging = false;

  constructor(windowElementId: string) {
    this.element.className = 'inputbar_selection_layer';
    this.rectangles.className = 'inputbar_selections';
    this.layer.className = 'inputbar_selection_handles';
    this.layer.id = `${windowElementId}-selection_handles`;
    this.element.append(this.rectangles, this.layer);
  }

  get dragged(): SelectionHandle | undefined {
    return [this.start, this.end].find(({ isDragged }) => isDragged);
  }

  /** The handle at which the user presses. */
  handleAt(target: EventTarget | null): SelectionHandle | undefined {
    return [this.start, this.end].find(({ element }) => element === target);
  }

  /** Without areas, the selection is gone. */
  update(areas: Area[] = [], hasStartHandle = false, hasEndHandle = false): void {
    const { start, end } = this;
    this.rectangles.replaceChildren(...areas.map(createRectangle));
    if (!hasStartHandle) start.element.remove();
    if (!hasEndHandle) end.element.remove();
    if (!start.isShown && !end.isShown) this.isDragging = false;

    const [first, last] = [areas[0], areas.at(-1)];
    if (!first || !last || first.width < 1) return;
    start.lastPlace = { x: first.x, y: first.y + first.height - 2 };
    start.rowHeight = first.height;
    if (last.width < 1) return;
    end.lastPlace = { x: last.x + last.width - 1, y: last.y + last.height - 2 };
    end.rowHeight = last.height;
    if (this.isDragging) return;
    if (hasStartHandle) this.place(start);
    if (hasEndHandle) this.place(end);
  }

  private place(handle: SelectionHandle): void {
    if (!handle.isShown) this.layer.append(handle.element);
    handle.place = handle.lastPlace;
    handle.moveTo(handle.place);
  }
}

function createRectangle({ x, y, width, height }: Area): HTMLElement {
  const rectangle = document.createElement('div');
  rectangle.style.cssText = `left: ${x}px; top: ${y}px; width: ${width}px; height: ${height}px`;
  return rectangle;
}
