import { Bounds, Point, readRectangles } from '../base/geometry';
import { imageAddress } from '../base/resource-address';
import type { DocumentMap } from '../map/map';
import type { Layer } from '../map/parts';
import { FormFieldList } from './form-field-list';

/** What the core tells of a field of a form that takes one of several values. */
export interface FormField {
  type: 'drop-down';
  /** "x, y, width, height" of its text, in twips. */
  textArea: string;
  params: {
    items: string[];
    /** The index of the present one. */
    selected: string;
    /** What to show when there is nothing to choose. */
    placeholderText: string;
  };
}

/** Between the field's text and its frame, in CSS pixels. */
const gap = 2;

/** The frame around a field of a form, and the button beside it that opens the list of values. */
export class FormFieldButton implements Layer {
  private map!: DocumentMap;
  private hooks: AbortController | undefined;
  private list: FormFieldList | undefined;

  constructor(private readonly field: FormField) {}

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.hooks = new AbortController();
    const { signal } = this.hooks;
    map.on('zoomstart', () => this.empty(), signal);
    for (const type of ['zoomend', 'viewreset'] as const) map.on(type, () => this.build(), signal);
    document.addEventListener('keydown', this.openWithKey, { signal, capture: true });
    this.build();
  }

  onRemove(): void {
    this.hooks?.abort();
    this.empty();
  }

  private empty(): void {
    this.list?.close();
    this.list = undefined;
    this.map.getPane('formfieldPane').replaceChildren();
  }

  private build(): void {
    this.empty();
    const area = this.locate();
    if (!area) return;
    const { x: width, y: height } = area.getSize()._add(new Point(1.5 * gap, 1.5 * gap));
    const corner = area.min.subtract([gap, gap]);

    const container = createPart('form-field-button-container');
    container.style.height = `${height}px`;
    const frame = createPart('form-field-frame');
    frame.style.width = `${width}px`;
    place(frame, corner);
    const button = createPart('form-field-button', 'button');
    button.style.width = `${height}px`;
    place(button, corner.add([width, 0]));
    const image = createPart('form-field-button-image', 'img');
    image.src = imageAddress('unfold.svg');
    image.alt = '';
    button.append(image);
    container.append(frame, button);

    this.list = new FormFieldList(this.map, this.field, button);
    const { element } = this.list;
    element.style.minWidth = `${width + height}px`;
    element.style.fontSize = `${0.7 * height}px`;
    place(element, corner);
    this.map.getPane('formfieldPane').append(container, element);
  }

  /** In CSS pixels of the map's pane. */
  private locate(): Bounds | undefined {
    const { map, field } = this;
    const [rectangle] = readRectangles(field.textArea);
    if (!rectangle) return undefined;
    const [x, y, width, height] = rectangle;
    const origin = map.getPixelOrigin();
    const toPane = (twips: Point): Point => map.project(map.docLayer!.twipsToLatLng(twips))._subtract(origin);
    return new Bounds(toPane(new Point(x, y)), toPane(new Point(x + width, y + height)));
  }

  /** As for the lists of a dialog, while one writes in the field. */
  private readonly openWithKey = (event: KeyboardEvent): void => {
    if (!event.altKey || event.key !== 'ArrowDown' || !this.map.editorHasFocus()) return;
    event.preventDefault();
    event.stopPropagation();
    this.list?.open();
  };
}

function createPart<Name extends 'div' | 'button' | 'img' = 'div'>(
  className: string,
  name: Name = 'div' as Name,
): HTMLElementTagNameMap[Name] {
  const part = document.createElement(name);
  part.className = className;
  return part;
}

function place({ style }: HTMLElement, { x, y }: Point): void {
  style.left = `${x}px`;
  style.top = `${y}px`;
}
