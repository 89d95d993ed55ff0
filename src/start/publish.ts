import { commandLabelTable } from '../base/command-label-table';
import { buildCommandLabels, labelOf, removeAccessKey, type CommandLabels } from '../base/command-labels';
import { buildErrorMessages } from '../base/error-messages';
import { Bounds, Point, Transformation } from '../base/geometry';
import { Log } from '../base/message-log';
import { Socket } from '../channel/socket';
import { DocumentMap } from '../map/map';
import { DimensionOutlines } from '../sheet/geometry/dimension-outlines';
import { SheetDimension } from '../sheet/geometry/sheet-dimension';
import { SheetGeometry } from '../sheet/geometry/sheet-geometry';
import { SheetSwitchViewRestore } from '../sheet/sheet-switch';
import type { Published } from './published';

/**
 * Sets the application's names on the global object, for the scripts of others: `published.ts` lists all that these use.
 * Texts are translated here or when one needs them, so the translations must be in force.
 */
export function publishGlobals(): void {
  const page: Published = globalThis;
  const geometry = { Point, Bounds, Transformation, point: Point.toPoint, bounds: Bounds.toBounds };
  const sheets = { SheetGeometry, SheetDimension, DimensionOutlines, SheetSwitchViewRestore };
  page.mivo = { Map: DocumentMap, Socket, Log, ...geometry, ...sheets };
  page.errorMessages = buildErrorMessages();
  // To translate some hundred texts takes a while, and the first ones are needed when one sees the document.
  let labels: CommandLabels | undefined;
  Object.defineProperty(page, 'vynCommandsArray', {
    configurable: true,
    get: () => (labels ??= buildCommandLabels(commandLabelTable)),
  });
  page._VYN = labelOf;
  page.removeAccessKey = removeAccessKey;
  page.contextMenuWizard = false;
}
