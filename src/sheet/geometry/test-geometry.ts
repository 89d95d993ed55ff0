import { SheetGeometry, type SheetGeometryReply } from './sheet-geometry';

/** The core's answer for a sheet of 1024 columns and 1,000,000 rows, or another one. */
export function geometryReply(changes: {
  columns?: SheetGeometryReply['columns'];
  rows?: SheetGeometryReply['rows'];
  lastColumn?: number;
  lastRow?: number;
}): SheetGeometryReply {
  const { lastColumn = 1023, lastRow = 999_999 } = changes;
  const axis = (size: number, last: number) => ({
    sizes: `${size}:${last} `,
    hidden: `0:${last} `,
    filtered: `0:${last} `,
    groups: '',
  });
  return {
    commandName: '.vyn:SheetGeometryData',
    maxtiledcolumn: String(lastColumn),
    maxtiledrow: String(lastRow),
    columns: { ...axis(1280, lastColumn), ...changes.columns },
    rows: { ...axis(256, lastRow), ...changes.rows },
  };
}

/** At 100 %, where a core pixel is 15 twips, unless the tiles say otherwise. */
export function createGeometry(
  changes: Parameters<typeof geometryReply>[0] = {},
  tileTwips = 3840,
): SheetGeometry {
  return new SheetGeometry(geometryReply(changes), tileTwips, tileTwips, 256, 0);
}
