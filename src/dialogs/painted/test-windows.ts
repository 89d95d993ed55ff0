/*
 * Sets up painted dialog windows for tests on top of an opened spreadsheet document. The formula
 * bar and sidebar elements go into the page before CoreWindows is added to the map. Afterwards
 * `tell` sends a window message through the document's own receiving path, while `paint` skips
 * that path and fires the picture event on the map.
 */
import type { TestDocument } from '../../document/test-document';
import { openTestDocument } from '../../document/test-document';
import { CoreWindows } from './core-windows';
import '../../../page/styles/dialog.css';
import '../../../page/styles/formula-bar.css';
import '../../../page/styles/painted-dialogs.css';

export interface TestWindows extends TestDocument {
  dialog: CoreWindows;
  /** What the core tells of a window. */
  tell(message: object): void;
  /** The picture for a window comes. */
  paint(id: number): void;
}

/** A spreadsheet whose formula bar is 800 pixels wide. */
export function openTestWindows(): TestWindows {
  const opened = openTestDocument('spreadsheet');
  document.body.insertAdjacentHTML(
    'beforeend',
    `<div id="formulabar" style="width: 800px"><div id="tabulo-inputbar-wrapper"><div id="tabulo-inputbar"></div></div></div>
    <div id="sidebar-dock-wrapper" style="width: 0"></div>`,
  );
  const dialog = new CoreWindows();
  dialog.onAdd(opened.map);
  const image = new OffscreenCanvas(1, 1);
  // A canvas without a context cannot give up a bitmap: transferToImageBitmap would throw.
  image.getContext('2d');
  const img = image.transferToImageBitmap();
  return {
    ...opened,
    dialog,
    tell: (message) => opened.receive(`window: ${JSON.stringify(message)}`),
    paint: (id) => {
      const rectangle = '0,0,1,1';
      opened.map.fire('windowpaint', { id: String(id), img, width: 1, height: 1, rectangle, hash: '1' });
    },
  };
}
