/** What pages offer for presentations and we don't do. They hear that it is disabled, so that no button pretends. */
export const absentCommands = [
  'SelectAll SearchDialog HyperlinkDialog',
  'InsertTable InsertGraphic InsertObjectChart InsertAnnotation',
  'SlideMasterPage ModifyPage SlideChangeWindow CustomAnimation MasterSlidesPanel',
].flatMap((names) => names.split(' '));

/** The same for what pages do without a command, or without asking for its state. They hide these. */
export const absentItems = ['print', 'downloadas', 'insertgraphic', 'insertcomment'];
