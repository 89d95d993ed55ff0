import type { Disturbances } from '../control-client';
import type { Request } from '../protocol/request';
import type { Point } from '../shared/placement';
import type { Stretch } from '../shared/search';
import type { StyledText } from '../shared/styled-text';
import { View } from '../shared/view';
import type { ShapePlace } from './presentation-document';
import type { SlideSession } from './slide-session';
import type { ShapeWriting } from './writing/shape-writing';

/** Below each slide, where they are shown one below the other. */
const gapTwips = 300;

/** One user's place in a presentation. */
export class SlideView extends View {
  constructor(
    id: number,
    pageStartMs: number,
    private readonly session: SlideSession,
    disturbances: Disturbances,
  ) {
    super(id, pageStartMs, { paint: (tile) => session.paint(tile, this) }, disturbances);
  }

  /** Those that are marked in the list of slides. */
  selectedParts = new Set([0]);
  selectedShape: ShapePlace | undefined;
  /** Where in its frame the pointer holds the shape that it has just selected. */
  grip: Point | undefined;
  /** Where and when the mouse was pressed last. */
  lastPress: (Point & { atMs: number }) | undefined;
  /** Stands for all steps that arrow keys move the selected shape by, which are undone together. */
  nudges: object | undefined;
  /** The selected shape is a chart that one works in, while all around it is dark. */
  isInChart = false;
  /** The text of the selected shape, unless it can have none. */
  writing: ShapeWriting | undefined;
  /** Text on the clipboard, with its formats. */
  copiedText: StyledText | undefined;
  /** The text that was searched for and is selected now. */
  found: (ShapePlace & Stretch) | undefined;

  /** Those that the page may keep pictures of. */
  readonly seenParts = new Set<number>();

  override beginAt(part: number): void {
    super.beginAt(part);
    this.selectedParts = new Set([part]);
  }

  /** Where another slide comes in sight, the page shows no selection. Where only the number is new, it still does. */
  showPart(part: number): void {
    if (part === this.part) return;
    this.part = part;
    this.forget('status');
    this.doubt('shape', 'chart', 'selection');
  }

  override requestTiles(request: Request): void {
    if (!request.textOf('id')) this.seenParts.add(request.numberOf('part'));
    super.requestTiles(request);
  }

  /** Whoever only reads scrolls through all slides. */
  get showsAllSlides(): boolean {
    return this.permission === 'readonly';
  }

  /** Readers comment on any slide, and stay at theirs. */
  get partInSight(): number {
    const { y, height } = this.visibleArea;
    const inMiddle = Math.floor((y + height / 2) / (this.session.size.height + gapTwips));
    return this.showsAllSlides ? Math.max(0, Math.min(inMiddle, this.session.slides.length - 1)) : this.part;
  }

  protected override topOf(part: number): number | undefined {
    if (this.showsAllSlides) return part * (this.session.size.height + gapTwips);
    return part === this.part ? 0 : undefined;
  }
}
