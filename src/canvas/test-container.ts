/*
 * Builds real sections and containers for tests from plain option objects. `createTestSection`
 * fills in a default layout, and the constructor of `TestSection` copies layout and handlers onto
 * the new object. `last` is shared by all callers: each call of `createTestContainer` ends the
 * container of the call before, so only one is in use at a time.
 */
import { CanvasSection, type Anchor, type Pair } from './canvas-section';
import { CanvasSectionContainer } from './section-container';

/**
 * Used twice: as values when handlers are copied, and, thanks to `as const`, as the type of the
 * names that options may have.
 */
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
  'onNewDocumentTopLeft',
  'onRemove',
  'onAnimationEnded',
] as const;

type Callbacks = Partial<Pick<CanvasSection, (typeof callbacks)[number]>>;

interface SectionLayout {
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
}

/** In callbacks, `this` is the section. */
export type SectionOptions = SectionLayout & Callbacks & ThisType<TestSection>;

export class TestSection extends CanvasSection {
  constructor(options: SectionOptions, parentSectionName?: string) {
    super(options);
    const { anchor } = options;
    // "top left" becomes ["top", "left"], while a list is taken as it is.
    this.anchor = typeof anchor === 'string' ? (anchor.split(' ') as [string, string]) : anchor;
    this.position = options.position;
    this.size = options.size;
    this.expand = options.expand.split(' ');
    this.interactable = options.interactable;
    // `??` keeps an explicit false. The `||` of the colours also turns an empty text into
    // undefined.
    this.showSection = options.showSection ?? true;
    this.backgroundColor = options.backgroundColor || undefined;
    this.borderColor = options.borderColor || undefined;
    this.boundToSection = parentSectionName;
    for (const name of callbacks) {
      // An own property hides the method of the class, so a handler that is left out keeps its
      // inherited behaviour.
      if (options[name]) Object.assign(this, { [name]: options[name] });
    }
  }
}

let last: CanvasSectionContainer | undefined;

/** A container at the corner of a page of its own, where CSS pixels are core pixels. */
export function createTestContainer({ size = [1000, 600] as Pair, disableDrawing = false } = {}) {
  // Comes before the body is replaced, while the old canvas is still in the page.
  last?.dispose();
  document.body.innerHTML = '<canvas id="document-canvas" style="position: fixed; left: 0; top: 0"></canvas>';
  Object.assign(app, { dpiScale: 1, roundedDpiScale: 1, file: { viewedRectangle: [0, 0, 0, 0] } });
  const canvas = document.querySelector('canvas')!;
  const container = new CanvasSectionContainer(canvas, disableDrawing);
  container.onResize(...size);
  last = container;
  return container;
}

/** A section of 100 by 100 pixels at the top left, but for what `options` say. */
export function createTestSection(
  name: string,
  { boundTo, ...options }: Partial<SectionOptions> & { boundTo?: string } = {},
): TestSection {
  const layout = {
    anchor: 'top left',
    position: [0, 0] as Pair,
    size: [100, 100] as Pair,
    expand: '',
    zIndex: 5,
    processingOrder: 1,
    drawingOrder: 1,
    interactable: true,
  };
  // Later spreads win, so `options` override the defaults, even with a key that is explicitly
  // undefined.
  return new TestSection({ name, ...layout, ...options }, boundTo);
}
