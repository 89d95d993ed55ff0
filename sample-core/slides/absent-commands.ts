/** What pages offer for presentations and we don't do. They hear that it is disabled, so that no button pretends. */
export const absentCommands = [
  'SelectAll SearchDialog SetDefault HyperlinkDialog',
  'InsertTable InsertGraphic InsertObjectChart InsertAnnotation',
  'Sidebar SlideMasterPage ModifyPage SlideChangeWindow CustomAnimation MasterSlidesPanel',
  // Some bars know these by names of their own.
  'ResetSlidra',
].flatMap((names) => names.split(' '));

/** The same for what pages do without a command, or without asking for its state. They hide these. */
export const absentItems = ['print', 'downloadas', 'insertgraphic', 'insertcomment'];
