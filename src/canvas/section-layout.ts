/*
 * Computes the place and size of sections on the canvas, and the lists of those that share input.
 * A layout first clears the state of the whole list, then places one section after another, each
 * seeing only those already located. A place comes from the viewed document, from the section it
 * is bound to, from the whole canvas, or from anchors followed by expansion. The input lists rely
 * on the located flags that a layout leaves behind, so they have to be renewed after it.
 */
import type { CanvasSection, Pair } from './canvas-section';
import { logMistake } from './log-mistake';
import type { ViewedDocument } from './viewed-document';

type Axis = 0 | 1;

/**
 * The layer decides first, and only a difference of 0 falls through to the order within it. So a
 * section with zIndex 8 and order 1 comes after one with zIndex 5 and order 60.
 */
export function byProcessingOrder(a: CanvasSection, b: CanvasSection): number {
  return a.zIndex - b.zIndex || a.processingOrder - b.processingOrder;
}

export function byDrawingOrder(a: CanvasSection, b: CanvasSection): number {
  return a.zIndex - b.zIndex || a.drawingOrder - b.drawingOrder;
}

/** Gives each section its place, in the order of the list. What a section refers to must come before it. */
export function placeSections(
  sections: readonly CanvasSection[],
  canvasSize: Pair,
  viewedDocument: ViewedDocument,
): void {
  // All flags are cleared before anything is placed, or a section could anchor to a place left
  // over from the last layout. The size hint is copied once, before expansion first changes the
  // size in place.
  for (const section of sections) {
    section.isLocated = false;
    section.size = section.measure() ?? section.size;
    section.origSizeHint ??= [...section.size];
  }
  viewedDocument.anchor = undefined;
  const placement = new Placement(sections, canvasSize, viewedDocument);
  for (const section of sections) {
    section.isLocated = placement.place(section);
    // Document objects count as located only once this is set, so the section named here must come
    // before them in the list.
    if (section.isLocated && section.name === viewedDocument.anchorSectionName) {
      viewedDocument.anchor = [...section.myTopLeft];
    }
  }
}

class Placement {
  private readonly gap = app.roundedDpiScale;

  constructor(
    private readonly sections: readonly CanvasSection[],
    private readonly canvasSize: Pair,
    private readonly viewedDocument: ViewedDocument,
  ) {}

  /** Tells whether the section could be placed. */
  place(section: CanvasSection): boolean {
    if (section.documentObject) {
      this.viewedDocument.locate(section);
      return this.viewedDocument.anchor !== undefined;
    }
    if (section.boundToSection !== undefined) {
      const parent = this.find(section.boundToSection);
      if (!parent?.isLocated) return false;
      // Copies, because expansion writes into these arrays and would otherwise change both
      // sections.
      section.myTopLeft = [...parent.myTopLeft];
      section.size = [...parent.size];
    } else if (section.windowSection) {
      section.myTopLeft = [0, 0];
      section.size = [...this.canvasSize];
    } else {
      // Horizontally first, since that may change the width.
      const x = this.anchor(section, 0);
      section.myTopLeft = [x, this.anchor(section, 1)];
      // The width is settled before the height, as the search for vertical neighbours looks across
      // the full stretched width. Rounding waits until both axes are done.
      this.expand(section, 0, 'left', 'right');
      this.expand(section, 1, 'top', 'bottom');
      section.myTopLeft = [Math.round(section.myTopLeft[0]), Math.round(section.myTopLeft[1])];
      section.size = [Math.round(section.size[0]), Math.round(section.size[1])];
    }
    return true;
  }

  private find(name: string): CanvasSection | undefined {
    return this.sections.find((section) => section.name === name);
  }

  private anchor(section: CanvasSection, axis: Axis): number {
    // Anchors list the vertical entry first, whereas positions and sizes start with the horizontal
    // one.
    const entry = section.anchor[axis === 0 ? 1 : 0];
    const words = typeof entry === 'string' ? [entry] : entry;
    // Valid entries hold any number of pairs of section and edge, then one word for the canvas
    // edge, which makes their length odd.
    if (words.length % 2 === 0) {
      logMistake(`Section: ${section.name}. Wrong anchor definition.`);
      return 0;
    }
    // The first pair whose section exists wins, even if that section has no place yet; later pairs
    // only stand in for absent ones.
    for (let i = 0; i + 1 < words.length; i += 2) {
      const target = this.find(words[i]!);
      if (target) return this.anchorToSection(section, axis, target, words[i + 1]!);
    }
    const offset = section.position[axis];
    const isAtStart = words.at(-1) === (axis === 0 ? 'left' : 'top');
    return isAtStart ? offset : this.canvasSize[axis] - offset - section.size[axis];
  }

  private anchorToSection(section: CanvasSection, axis: Axis, target: CanvasSection, edge: string): number {
    if (!target.isLocated) {
      logMistake(
        `Section: ${section.name}. Target section for anchor should be located before this section.` +
          " It means that target section's (if zIndex is the same) processing order should be less or its" +
          ' zIndex should be less than this section.',
      );
      return 0;
    }
    const start = target.myTopLeft[axis];
    if (edge === '-left') {
      // It grows towards the left anew from its own width, not from what the last layout made of it.
      if (section.expand.includes('left') && section.origSizeHint) section.size[0] = section.origSizeHint[0];
      return start - section.size[0];
    }
    // The gap lies outside the target: a top at 200 gives 199, while a left of 0 with a width of
    // 48 gives 0 + 48 + 1 = 49.
    return edge === 'top' || edge === 'left' ? start - this.gap : start + target.size[axis] + this.gap;
  }

  private expand(section: CanvasSection, axis: Axis, backwards: string, forwards: string): void {
    // Growing backwards turns the anchored start into the far end, and the former size is dropped.
    // With a start of 49 and a neighbour ending at 48, the new start is 49 again and the size 0,
    // which growing forwards then fills from there.
    if (section.expand.includes(backwards)) {
      const start = section.myTopLeft[axis];
      const ends = this.obstacles(section, axis).map((other) => other.myTopLeft[axis] + other.size[axis]);
      // Without neighbours the maximum of nothing is -Infinity, which stands for the canvas edge;
      // the minimum below gives Infinity likewise.
      const nearest = Math.max(...ends.filter((end) => end < start));
      section.myTopLeft[axis] = nearest === -Infinity ? 0 : nearest + this.gap;
      section.size[axis] = start - section.myTopLeft[axis];
    }
    if (section.expand.includes(forwards)) {
      const start = section.myTopLeft[axis];
      const starts = this.obstacles(section, axis).map((other) => other.myTopLeft[axis]);
      const nearest = Math.min(...starts.filter((other) => other > start));
      const end = nearest === Infinity ? this.canvasSize[axis] : nearest - this.gap;
      section.size[axis] = end - start;
    }
  }

  /** What lies beside the section along the axis. What takes no room there has no gap before it, either. */
  private obstacles(section: CanvasSection, axis: Axis): CanvasSection[] {
    const across = axis === 0 ? 1 : 0;
    const start = section.myTopLeft[across];
    const end = start + section.size[across];
    // The section is no obstacle to itself, since its own flag stays false until it is placed.
    // Touching across the axis counts: tiles of height 0 at 20 still meet a row header that begins
    // at 20.
    return this.sections.filter(
      (other) =>
        other.isLocated &&
        other.zIndex === section.zIndex &&
        other.size[axis] > 0 &&
        other.myTopLeft[across] <= end &&
        other.myTopLeft[across] + other.size[across] >= start,
    );
  }
}

/**
 * Finds out who shares input with whom: a section with all that are bound to each other around it and lie below it.
 * Only sections that have a place count.
 */
export function renewBoundLists(sections: readonly CanvasSection[]): void {
  const neighbours = new Map<CanvasSection, CanvasSection[]>();
  // Links go both ways, so whatever can be reached through them has an entry of its own in the
  // map.
  const connect = (section: CanvasSection, neighbour: CanvasSection): void => {
    neighbours.set(section, [...(neighbours.get(section) ?? []), neighbour]);
  };
  for (const section of sections) {
    if (section.boundToSection === undefined) continue;
    const parent = sections.find(({ name }) => name === section.boundToSection);
    if (!parent) continue;
    connect(section, parent);
    connect(parent, section);
  }
  for (const section of sections) {
    // Most stand alone, and there may be a thousand of them.
    if (!neighbours.has(section)) {
      section.boundsList = [section];
      continue;
    }
    const group = new Set([section]);
    // A set also visits what is added during the loop, so this follows links over several steps,
    // such as from an overlay through the tiles to the grid. A neighbour without a place is not
    // entered, nor is anything behind it.
    for (const member of group) {
      for (const neighbour of neighbours.get(member)!) if (neighbour.isLocated) group.add(neighbour);
    }
    const list = [...group].sort(byDrawingOrder);
    // The section itself is the last in its list, as the topmost one.
    section.boundsList = list.slice(0, list.indexOf(section) + 1);
  }
}
