import { defaultTreeAdapter, type DefaultTreeAdapterMap, type DefaultTreeAdapterTypes, parse } from 'parse5';

type Parent = DefaultTreeAdapterTypes.ParentNode;
type Node = DefaultTreeAdapterTypes.ChildNode;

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
