/** What pages offer for spreadsheets and we don't do. They hear that it is disabled, so that no button pretends. */
export const absentCommands = [
  'InsertObjectChart FontworkGalleryFloater DrawText VerticalText Text Line',
  'InsertCell DeleteCell InsertShapes InsertLine InsertTextBox HyperlinkDialog InsertCurrentTime EditHeaderAndFooter',
  'UnderlineDouble Overline SuperScript SubScript Shadowed OutlineFont ChangeCaseToUpper ChangeCaseToLower',
  'ChangeCaseRotateCase ChangeCaseToSentenceCase ChangeCaseToTitleCase ChangeCaseToToggleCase',
  'NumberFormatTime NumberFormatScientific DefinePrintArea AddPrintArea EditPrintArea DeletePrintArea',
  'ConditionalFormatMenu ConditionalFormatIconSet ConditionalFormatDialog ColorScaleFormatDialog',
  'DataBarFormatDialog IconSetFormatDialog CondDateFormatDialog ConditionalFormatManagerDialog',
  'FontDialog ParagraphDialog PageFormatDialog FormatLine FormatArea',
  'ToggleMergeCells MergeCells SplitCell InsertRowBreak InsertColumnBreak DeleteRowbreak DeleteColumnbreak',
  'DataFilterSpecialFilter DataDataPilotRun RecalcPivotTable DeletePivotTable AddName DefineName',
  'SamplingDialog DescriptiveStatisticsDialog AnalysisOfVarianceDialog CorrelationDialog CovarianceDialog',
  'ExponentialSmoothingDialog MovingAverageDialog RegressionDialog TTestDialog FTestDialog ZTestDialog',
  'ChiSquareTestDialog FourierAnalysisDialog SpellDialog SpellOnline GoalSeekDialog RunMacro LanguageStatus',
  'DocumentRepair SearchDialog Validation Calculate DataFilterStandardFilter DataFilterHideAutoFilter',
  'HideDetail ShowDetail LanguageMenu Hyphenate DeleteAllNotes BasicShapes ConnectorToolbox XLineColor FillColor',
  'ObjectAlignLeft AlignCenter ObjectAlignRight AlignUp AlignMiddle AlignDown FlipVertical FlipHorizontal',
  'ObjectForwardOne BringToFront ObjectBackOne SendToBack FormatGroup EnterGroup LeaveGroup',
  'WrapOff WrapOn WrapIdeal WrapLeft WrapThrough WrapRight',
].flatMap((names) => names.split(' '));

/** The same for what pages do without a command, or without asking for its state. They hide these. */
export const absentItems = [
  'downloadas-ods',
  'downloadas-xls',
  'downloadas-xlsx',
  'downloadas-csv',
  'inserthyperlink',
  'insertshape',
  'repair',
];
