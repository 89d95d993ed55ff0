/** What pages offer for presentations and we don't do. They hear that it is disabled, so that no button pretends. */
export const absentCommands = [
  'SelectAll SearchDialog HyperlinkDialog',
  'InsertObjectChart',
  'SlideMasterPage ModifyPage SlideChangeWindow CustomAnimation MasterSlidesPanel',
  'FontworkGalleryFloater VerticalText HeaderAndFooter InsertDateFieldFix InsertDateFieldVar',
  'InsertTimeFieldFix InsertTimeFieldVar InsertPageField InsertPageTitleField InsertPagesField',
  'FontDialog ParagraphDialog PageSetup TransformDialog FormatLine FormatArea OutlineBullet',
  'EntireColumn MergeCells TableDialog SpellDialog SpellOnline LanguageStatus LanguageMenu RunMacro',
  'Shadowed CellVertTop CellVertCenter CellVertBottom ParaLeftToRight ParaRightToLeft SplitCell Hyphenation',
  'InsertSlideField InsertSlidesField InsertSlideTitleField AlignUp AlignMiddle AlignDown FlipVertical',
  'DocumentRepair FlipHorizontal FormatGroup EnterGroup LeaveGroup RenameMasterPage CloseMasterView DeleteAllAnnotation',
].flatMap((names) => names.split(' '));

/** The same for what pages do without a command, or without asking for its state. They hide these. */
export const absentItems = [
  'downloadas-odp',
  'downloadas-odg',
  'downloadas-ppt',
  'downloadas-pptx',
  'downloadas-png',
  'inserthyperlink',
  'repair',
];
