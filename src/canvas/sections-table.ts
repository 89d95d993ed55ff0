/** What each kind of section is called, and where it stands when sections are laid out and drawn. */
export interface SectionKind {
  readonly name: string;
  /** Layers: a lower one is laid out before a higher one and drawn under it. */
  readonly zIndex: number;
  /** Within a layer, lower ones are laid out first. */
  readonly processingOrder: number;
  /** Within a layer, higher ones are drawn on top. */
  readonly drawingOrder: number;
}

export const CSections = {
  /** The scroll bars of sheets have room of their own. */
  HorizontalRail: { name: 'horizontal rail', zIndex: 5, processingOrder: 1, drawingOrder: 160 },
  VerticalRail: { name: 'vertical rail', zIndex: 5, processingOrder: 2, drawingOrder: 161 },
  CommentList: { name: 'comment list', zIndex: 5, processingOrder: 24, drawingOrder: 55 },
  CornerGroup: { name: 'corner group', zIndex: 5, processingOrder: 25, drawingOrder: 120 },
  RowGroup: { name: 'row group', zIndex: 5, processingOrder: 27, drawingOrder: 100 },
  ColumnGroup: { name: 'column group', zIndex: 5, processingOrder: 29, drawingOrder: 110 },
  CornerHeader: { name: 'corner header', zIndex: 5, processingOrder: 30, drawingOrder: 130 },
  RowHeader: { name: 'row header', zIndex: 5, processingOrder: 40, drawingOrder: 140 },
  ColumnHeader: { name: 'column header', zIndex: 5, processingOrder: 50, drawingOrder: 150 },
  Tiles: { name: 'tiles', zIndex: 5, processingOrder: 60, drawingOrder: 50 },
  Overlays: { name: 'overlay', zIndex: 5, processingOrder: 61, drawingOrder: 71 },
  CommentMarks: { name: 'comment marks', zIndex: 5, processingOrder: 61, drawingOrder: 72 },
  /** The cell grid lies under the tiles, or over them while tiles are debugged. */
  TabuloGrid: {
    name: 'tabulo grid',
    zIndex: 5,
    processingOrder: 63,
    drawingOrder: 40,
    drawingOrderDebug: 80,
  },
  Scroll: { name: 'scroll', zIndex: 8, processingOrder: 1, drawingOrder: 1 },
  /** One for each comment; each takes a name of its own before it is added. */
  Comment: { name: 'comment', zIndex: 9, processingOrder: 1, drawingOrder: 1 },
  AutoFillMarker: { name: 'auto fill marker', zIndex: 10, processingOrder: 1, drawingOrder: 1 },
  /** Only there while tiles are debugged. */
  Debug: {
    TilePixelGrid: { name: 'tile pixel grid', zIndex: 5, processingOrder: 62, drawingOrder: 60 },
    Splits: { name: 'splits', zIndex: 5, processingOrder: 64, drawingOrder: 90 },
  },
} as const;
