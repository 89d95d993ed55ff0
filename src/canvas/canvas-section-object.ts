/*
 * Turns a plain options object into a `CanvasSection`. The base constructor takes the name and the
 * orders; this one then copies the layout, splitting texts into the lists that the base class
 * uses, and lays the given callbacks over those of the base. `ThisType` lets these callbacks use
 * the section as `this`.
 */
import { CanvasSection, type Anchor, type Pair } from './canvas-section';

const callbacks = [
  'onInitialize',
  'onMouseMove',
  'onMouseDown',
  'onMouseUp',
  'onMouseEnter',
  'onMouseLeave',
  'onClick',
  'onDoubleClick',
  'onContextMenu',
  'onMouseWheel',
  'onLongPress',
  'onMultiTouchStart',
  'onMultiTouchMove',
  'onMultiTouchEnd',
  'onResize',
  'onDraw',
  'onDrawArea',
  'onNewDocumentTopLeft',
  'onRemove',
  'onAnimationEnded',
] as const;

type Callbacks = Partial<Pick<CanvasSection, (typeof callbacks)[number]>>;

export interface SectionLayout {
  name: string;
  /** As in `CanvasSection`, or the two words as one text: "top left". */
  anchor: string | Anchor;
  position: Pair;
  size: Pair;
  /** Directions, separated by blanks. */
  expand: string;
  processingOrder: number;
  drawingOrder: number;
  zIndex: number;
  interactable: boolean;
  showSection?: boolean;
  backgroundColor?: string;
  borderColor?: string;
  sectionProperties?: object;
}

/** Describes a section that is too simple for a class of its own. In callbacks, `this` is the section. */
export type SectionOptions = SectionLayout & Callbacks & ThisType<CanvasSectionObject>;

export class CanvasSectionObject extends CanvasSection {
  constructor(options: SectionOptions, parentSectionName?: string) {
    super(options);
    const { anchor } = options;
    // "top left" becomes `['top', 'left']`, the vertical edge first; an anchor that refers to
    // other sections has to come as a list.
    this.anchor = typeof anchor === 'string' ? (anchor.split(' ') as [string, string]) : anchor;
    this.position = options.position;
    this.size = options.size;
    this.expand = options.expand.split(' ');
    this.interactable = options.interactable;
    this.showSection = options.showSection ?? true;
    // An empty text counts as no colour.
    this.backgroundColor = options.backgroundColor || undefined;
    this.borderColor = options.borderColor || undefined;
    this.sectionProperties = options.sectionProperties ?? {};
    this.boundToSection = parentSectionName;
    // Each given callback becomes a property of this one section and hides the method of the
    // class. An arrow function wouldn't get the section as `this`.
    for (const name of callbacks) {
      if (options[name]) Object.assign(this, { [name]: options[name] });
    }
  }
}
