const innerPanes = [
  'tilePane',
  'shadowPane',
  'overlayPane',
  'markerPane',
  'popupPane',
  'formfieldPane',
] as const;

export type PaneName = 'mapPane' | (typeof innerPanes)[number];
export type Panes = Record<PaneName, HTMLElement>;

/** The map pane moves with the document; the others lie in it, stacked by the page's styles. */
export function createPanes(container: HTMLElement): Panes {
  const mapPane = createPane('mapPane', container);
  const inner = innerPanes.map((name) => [name, createPane(name, mapPane)] as const);
  return { mapPane, ...Object.fromEntries(inner) } as Panes;
}

/** "overlayPane" gets the classes "map-pane" and "overlay-pane". */
function createPane(name: PaneName, parent: HTMLElement): HTMLElement {
  const pane = document.createElement('div');
  pane.classList.add('map-pane', name.replace('Pane', '-pane'));
  parent.append(pane);
  return pane;
}
