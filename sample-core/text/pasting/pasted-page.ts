import { defaultTreeAdapter, type DefaultTreeAdapterMap, type DefaultTreeAdapterTypes, parse } from 'parse5';

export type Element = DefaultTreeAdapterTypes.Element;
type Parent = DefaultTreeAdapterTypes.ParentNode;
export type Node = DefaultTreeAdapterTypes.ChildNode;

/** Deeper than any page is. Each level makes all that is in it slower to read. */
const deepestNesting = 400;

/** The elements of a page, or of the piece of one that was copied. A page that is too deep becomes its mere text. */
export function parsePasted(html: string): DefaultTreeAdapterTypes.Document {
  const page = `<!doctype html><body>${copiedPartOf(html)}`;
  try {
    return parse<DefaultTreeAdapterMap>(page, { treeAdapter: createShallowAdapter() });
  } catch {
    return parse(page.replaceAll(/<[^<>]*>/g, ' '));
  }
}

/** Some systems pass on the whole page, with marks around what was copied. */
function copiedPartOf(html: string): string {
  const [start, end] = ['<!--StartFragment-->', '<!--EndFragment-->'] as const;
  const from = html.indexOf(start);
  const to = html.lastIndexOf(end);
  return from >= 0 && to > from ? html.slice(from + start.length, to) : html;
}

function createShallowAdapter(): typeof defaultTreeAdapter {
  const depths = new WeakMap<object, number>();
  const enter = (parent: Parent, node: Node): void => {
    const depth = (depths.get(parent) ?? 0) + 1;
    if (depth > deepestNesting) throw new RangeError('The page is nested too deeply.');
    depths.set(node, depth);
  };
  return {
    ...defaultTreeAdapter,
    appendChild(parent, node) {
      enter(parent, node);
      defaultTreeAdapter.appendChild(parent, node);
    },
    insertBefore(parent, node, reference) {
      enter(parent, node);
      defaultTreeAdapter.insertBefore(parent, node, reference);
    },
  };
}

export function attributeOf({ attrs }: Element, name: string): string {
  return attrs.find((attribute) => attribute.name === name)?.value ?? '';
}

export function childrenOf({ childNodes }: Element, tags: string[]): Element[] {
  return childNodes.filter((node): node is Element => tags.includes(node.nodeName));
}

/** How many columns or rows a cell fills. */
export function spanOf(cell: Element, name: 'colspan' | 'rowspan', most: number): number {
  return Math.max(1, Math.min(Number.parseInt(attributeOf(cell, name), 10) || 1, most));
}
