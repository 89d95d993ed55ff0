/** Tools that the core has in its own toolbar, and that this one leaves out. */
export const absentCommands: readonly string[] = (
  'FrameLineColor SelectWidth SetOutline DesignerDialog Zoom PrintPreview Navigator InsertObject Gallery ' +
  'InsertAVMedia Polygon_Unfilled Bezier_Unfilled ArrowsToolbox BasicShapes.ellipse DrawCaption LineToolbox ' +
  'BasicShapes.rectangle SymbolShapes ArrowShapes StarShapes CalloutShapes FlowChartShapes InsertObjectFormelo ' +
  'EmojiControl InsertDraw EditGlossary PageMargin Orientation AttributePageSize PageColumnType SelectObject ' +
  'BibliographyComponent ViewDataSourceBrowser LineStyle InsertFormula AutoSum ReplyComment DeleteComment ' +
  'CompareDocuments MergeDocuments FunctionBox EditAnnotation ShowAllNotes HideAllNotes ShareDocument EditDoc ' +
  'AssignLayout PresentationCurrentSlide PresentationLayout CapturePoint Objects3DToolbox InsertMath ' +
  'ShowAnnotations DeleteAnnotation NextAnnotation PreviousAnnotation AnimationEffects OptimizeTable TableDesign ' +
  'ContourDialog TextWrap AcceptTrackedChangeToNext RejectTrackedChangeToNext RedactDoc TableCellBackgroundColor ' +
  'ProtectTraceChangeMode RowOperations ColumnOperations Insert InsertCell ToolProtectionDocument ImportFromFile ' +
  'PhotoAlbumDialog AutoFormat Spacing ToggleObjectRotateMode RotateRight ToggleObjectBezierMode AnchorMenu ' +
  'ExtrusionToggle ExtrusionDepthFloater ExtrusionDirectionFloater Extrusion3DColor ExtrusionSurfaceFloater ' +
  'FontworkShapeType FontworkSameLetterHeights FontworkAlignmentFloater FontworkCharacterSpacingFloater ' +
  'AdvancedMode Shear CrookSlant LineEndStyle FillShadow BezierConvert BezierSymmetric BezierClose ' +
  'BezierEliminatePoints BezierMove BezierCutLine BezierInsert BezierEdge BezierDelete BezierSmooth GlueEditMode ' +
  'ZoomMode ObjectAlign ObjectPosition GlueInsertPoint SnapPoints SnapBorder HelplinesMove SnapFrame ' +
  'HelplinesVisible HelplinesUse GridVisible GridUse Crop GraphicFilterToolbox SaveGraphic InsertCaptionDialog ' +
  'CompressGraphic GraphicDialog BorderDialog FormatArea DataProvider ManageXMLSource DataStreams ' +
  'InsertExternalDataSource DataProviderRefresh DataSubTotals DefineDBName SelectDB DataAreaRefresh TextToColumns ' +
  'DataConsolidate'
)
  .split(' ')
  .map((name) => `.vyn:${name}`);
