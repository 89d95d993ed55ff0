import type { DocumentType } from '../document/document-layer';

// The core offers more in its context menus than this page can do. Names stand without ".vyn:" and without arguments.

const names = (text: string): ReadonlySet<string> => new Set(text.trim().split(/\s+/));

const general = names(`
  Cut Copy Paste PasteSpecial Delete FormatPaintbrush ResetAttributes NumberingStart ContinueNumbering IncrementLevel
  DecrementLevel OpenHyperlinkOnCursor EditHyperlink CopyHyperlinkLocation RemoveHyperlink AnchorMenu SetAnchorToPage
  SetAnchorToPara SetAnchorAtChar SetAnchorToChar SetAnchorToFrame WrapMenu WrapOff WrapOn WrapIdeal WrapLeft WrapRight
  WrapThrough WrapThroughTransparencyToggle WrapContour WrapAnchorOnly ArrangeFrameMenu ArrangeMenu BringToFront
  ObjectForwardOne ObjectBackOne SendToBack RotateMenu RotateLeft RotateRight TransformDialog FormatLine FormatArea
  FormatChartArea InsertTitles InsertRemoveAxes DeleteLegend DiagramType DataRanges DiagramData View3D FormatWall
  FormatFloor FormatLegend FormatTitle FormatDataSeries FormatAxis FormatMajorGrid FormatMinorGrid FormatDataLabels
  FormatDataLabel FormatDataPoint FormatMeanValue FormatXErrorBars FormatYErrorBars FormatTrendline
  FormatTrendlineEquation FormatSelection FormatStockLoss FormatStockGain InsertDataLabel DeleteDataLabel ResetDataPoint
  InsertTrendline InsertMeanValue InsertXErrorBars InsertYErrorBars ResetAllDataPoints DeleteAxis InsertAxisTitle
  InsertMinorGrid InsertMajorGrid InsertAxis DeleteMajorGrid DeleteMinorGrid SpellCheckIgnoreAll LanguageStatus
  SpellCheckApplySuggestion PageDialog CompressGraphic GraphicDialog InsertCaptionDialog NextTrackedChange
  PreviousTrackedChange RejectTrackedChange AcceptTrackedChange`);

const special: Record<DocumentType, ReadonlySet<string>> = {
  text: names(`
    TableInsertMenu InsertRowsBefore InsertRowsAfter InsertColumnsBefore InsertColumnsAfter TableDeleteMenu
    SetObjectToBackground SetObjectToForeground DeleteRows DeleteColumns DeleteTable MergeCells SetOptimalColumnWidth
    SetOptimalRowHeight UpdateCurIndex RemoveTableOf ReplyComment DeleteComment DeleteAuthor DeleteAllNotes
    SpellingAndGrammarDialog FontDialog FontDialogForParagraph TableDialog SpellCheckIgnore`),
  spreadsheet: names(`
    MergeCells SplitCell RecalcPivotTable DataDataPilotRun DeletePivotTable FormatCellDialog DeleteNote SetAnchorToCell
    SetAnchorToCellResize`),
  presentation: names('SetDefault'),
  drawing: new Set(),
};

const notOnPhones = names(`
  TransformDialog FormatLine FormatArea InsertTitles InsertRemoveAxes DiagramType DataRanges FormatWall FormatDataSeries
  FormatXErrorBars FormatYErrorBars FormatDataPoint FormatAxis FormatMajorGrid FormatMinorGrid InsertTrendline
  InsertXErrorBars InsertYErrorBars FormatChartArea FormatMeanValue DiagramData FormatLegend FormatTrendline
  FormatTrendlineEquation FormatStockLoss FormatStockGain LanguageStatus SpellingAndGrammarDialog FontDialog
  FontDialogForParagraph FormatCellDialog DataDataPilotRun`);

export function isOffered(command: string, docType: DocumentType): boolean {
  if (mode.isMobile() && notOnPhones.has(command)) return false;
  return command === 'None' || general.has(command) || special[docType].has(command);
}
