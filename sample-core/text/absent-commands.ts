/** What pages offer for texts and we don't do. They hear that it is disabled, so that no button pretends. */
export const absentCommands = [
  'AcceptTrackedChanges ShowTrackedChanges',
  'InsertObjectChart FontworkGalleryFloater DrawText VerticalText Text Line TransformDialog',
  'InsertPageNumberField InsertPageCountField InsertTitleField InsertAuthorField InsertTopicField',
  'InsertPageHeader InsertPageFooter InsertPageHeader? InsertPageFooter? InsertFootnote InsertEndnote',
  'InsertSection InsertColumnBreak InsertBookmark InsertReferenceField InsertIndexesEntry',
  'InsertAuthoritiesEntry InsertMultiIndex Shadowed OutlineFont SmallCaps ParaLeftToRight ParaRightToLeft',
  'CommonAlignTop CommonAlignVerticalCenter CommonAlignBottom DecrementSubLevels IncrementSubLevels',
  'MoveDown MoveUp MoveDownSubItems MoveUpSubItems InsertNeutralParagraph NumberingStart ContinueNumbering JumpDownThisLevel',
  'JumpUpThisLevel OutlineBullet PageDialog TitlePageDialog FormatColumns FormatLine FormatArea Watermark',
  'EditRegion EditStyle ControlCodes SplitCell MergeCells EntireColumn Protect UnsetCellsReadOnly TableDialog',
  'SpellingAndGrammarDialog ThesaurusDialog AccessibilityCheck OnlineAutoFormat ChapterNumberingDialog',
  'LineNumberingDialog FootnoteDialog RunMacro CharSpacing BackgroundColor InsertFieldCtrl InsertBreak',
  'UpdateCurIndex UpdateAll Hyphenate SplitTable TableSort TableNumberFormatDialog NumberFormatCurrency',
  'NumberFormatDate NumberFormatDecimal NumberFormatPercent CellVertTop CellVertCenter CellVertBottom',
  'BasicShapes XLineColor FillColor FlipVertical FlipHorizontal FormatGroup EnterGroup LeaveGroup',
  'ObjectAlignLeft AlignCenter ObjectAlignRight AlignUp AlignMiddle AlignDown ObjectForwardOne BringToFront',
  'ObjectBackOne SendToBack WrapOff WrapOn WrapIdeal WrapLeft WrapThrough WrapRight',
  // Some bars know these by names of their own.
  'InsertShapes InsertLine InsertTextBox',
].flatMap((names) => names.split(' '));

/** The same for what pages do without a command. They hide these. */
export const absentItems = [
  'downloadas-odt',
  'downloadas-doc',
  'downloadas-docx',
  'downloadas-rtf',
  'downloadas-epub',
  'insertshape',
  'pagesetup',
];
