import { findNode, type WidgetNode } from '../nodes';

/** Tools that are made for a mouse, or that phones offer elsewhere. */
const unwanted = [
  'borderlinestyle',
  'editcontour',
  'spacingbar',
  'linespacing',
  'stylenew',
  'styleupdate',
  'beginarrowstyle',
  'endarrowstyle',
];

/** The core describes the sidebar for desktops. This makes it the properties panel of a phone. */
export function adaptSidebar(tree: WidgetNode, docType: string): void {
  // What stands before the decks are the buttons that switch between them.
  if (tree.children?.[0]?.type !== 'deck') tree.children?.shift();
  const deck = findNode(tree, ({ type }) => type === 'deck');
  if (!deck) return;
  placeStyles(deck, docType);
  adaptTools(deck, docType);
}

/** For parts that the core sends anew, too. */
export function adaptTools(node: WidgetNode, docType: string): void {
  removeItems(node, docType === 'presentation' ? [...unwanted, 'indentfieldbox'] : unwanted);
  const borders = findNode(node, ({ id }) => id === 'cellbordertype');
  if (borders)
    Object.assign(borders, {
      id: 'borderstyle',
      type: 'borderstyle',
      text: '',
      enabled: true,
      children: undefined,
    });
}

/** Styles come first among what one does to a text. */
function placeStyles(deck: WidgetNode, docType: string): void {
  const panelOf = (id: string): WidgetNode | undefined => deck.children?.find((child) => child.id === id);
  const styles = panelOf('StylesPropertyPanel');
  const text = panelOf('TextPropertyPanel');
  const isSheet = docType === 'spreadsheet';
  if (!styles || (!isSheet && !text)) return;
  deck.children = deck.children?.filter((child) => child !== styles);
  const [content] = text?.children ?? [];
  if (!isSheet && content)
    content.children = [...(styles.children?.[0]?.children ?? []), ...(content.children ?? [])];
}

/** Takes them away wherever they are. */
export function removeItems(node: WidgetNode, ids: readonly string[]): void {
  node.children = node.children?.filter(({ id }) => !id || !ids.includes(id));
  for (const child of node.children ?? []) removeItems(child, ids);
}
