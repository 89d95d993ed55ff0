interface Extent {
  elements: number;
  /** At most as many, for an arrow may stand at each of them. */
  points: number;
}

/** Deeper than any drawing. */
const deepestNesting = 1000;
/** What these are given to is drawn by itself first, and then laid over the rest. That takes as long as so many elements. */
const layerProperties = ['mask', 'mask-image', 'mix-blend-mode', 'opacity'];
const elementsOfLayer = 100;
/** So many take about as long as an element. */
const dashesOfElement = 100;
const endless: Extent = { elements: Infinity, points: Infinity };

/**
 * Counts what a browser has to draw: an element counts as often as others use it. A few lines of them, each of which uses
 * the one before twice, would keep a browser busy for years.
 */
export function countExpandedElements(picture: SVGSVGElement): number {
  const extents = new Map<Element, Extent>();

  function measure(element: Element, depth: number): Extent {
    const known = extents.get(element);
    if (known) return known;
    if (depth > deepestNesting) return endless;
    // Whatever refers to this element from within it makes it endless.
    extents.set(element, endless);
    const drawn = element.getAttribute('d') ?? element.getAttribute('points') ?? '';
    const own = hasLayer(element) ? elementsOfLayer : 1;
    const extent: Extent = {
      elements: own + countDashes(element) / dashesOfElement,
      points: drawn.length / 2,
    };
    for (const child of element.children) add(extent, measure(child, depth + 1));
    for (const { localName, value } of element.attributes) {
      if (!value.includes('#')) continue;
      const areMarkers = localName.startsWith('marker') || value.includes('marker');
      for (const [, id = ''] of value.matchAll(/(?:^|url\(\s*["']?)#([^"')]+)/gi)) {
        const used = picture.ownerDocument.getElementById(id);
        if (used) add(extent, measure(used, depth + 1), areMarkers ? extent.points : 1);
      }
    }
    extents.set(element, extent);
    return extent;
  }

  return measure(picture, 0).elements;
}

function hasLayer(element: Element): boolean {
  const { style } = element as SVGElement;
  return layerProperties.some((name) => element.hasAttribute(name) || style.getPropertyValue(name));
}

/** Of a path that says so itself: all others have lost theirs, for they don't tell their length before they are drawn. */
function countDashes(element: Element): number {
  if (!(element instanceof SVGPathElement)) return 0;
  const dashes = element.style.strokeDasharray || element.getAttribute('stroke-dasharray') || 'none';
  if (dashes === 'none') return 0;
  const lengths = dashes.split(/[\s,]+/).map((dash) => Number(dash.replace('px', '')));
  const period = lengths.reduce((sum, dash) => sum + dash);
  // Without any length, the line is whole. In other units, nobody knows.
  if (period === 0) return 0;
  return period > 0 ? (element.pathLength.baseVal || element.getTotalLength()) / period : Infinity;
}

function add(sum: Extent, { elements, points }: Extent, times = 1): void {
  sum.elements += elements * times;
  sum.points += points * times;
}
