/*
 * Takes each text message of the core to the code that deals with it. `dispatch` looks up the
 * first entry whose prefix fits and calls its handler with the layer, the whole message, the
 * payload and a decoded image if there is one. Most entries just pass the message on to a part of
 * the layer or fire an event on the map; those that need more have a function below. Parts for
 * sheets are reached with `?.`, so their messages do nothing in a layer without `sheets`. The
 * handlers keep no state of their own: what lasts is written to the layer or the map.
 */
import { parseCoreJson } from '../base/core-json';
import { Bounds } from '../base/geometry';
import type { DecodedImage } from '../channel/incoming-message';
import type { DocumentMap } from '../map/map';
import { leaveDocument } from '../map/save-and-leave';
import { Cursor } from '../overlay/cursor';
import type { CanvasTileLayer } from './canvas-tile-layer';
import { onDownload } from './downloads';
import { readFormField } from './form-field-message';
import { openFunctionList } from './function-list';
import { onVynCommandResult, onStateChanged } from './state-messages';

/** Handlers get the whole message, and for convenience what follows the prefix and one blank. */
type Handle = (layer: CanvasTileLayer, message: string, payload: string, image?: DecodedImage) => void;

/** The first prefix that fits wins. Tiles come first because they are by far the most frequent. */
const handlers: readonly [prefix: string, handle: Handle][] = [
  ['tile:', (layer, message, _payload, image) => layer.tileRequests.onTileMsg(message, image)],
  ['commandvalues:', (layer, message) => layer.onCommandValuesMessage(message)],
  ['cursorvisible:', (layer, message) => layer.ownCaret.onVisibleMessage(message)],
  ['downloadas:', ({ map }, message) => onDownload(map, app.socket!.parseServerCmd(message))],
  ['error:', onError],
  ['getchildid:', ({ map }, message) => map.fire('childid', { id: app.socket!.parseServerCmd(message).id })],
  ['shapeselectioncontent:', (layer, message) => layer.graphicSelection.onPreviewMessage(message)],
  ['graphicselection:', onGraphicSelection],
  ['cellcursor:', (layer, message) => layer.sheets?.onCellCursor(message)],
  ['celladdress:', (layer, _message, address) => layer.sheets?.onCellAddress(address)],
  ['cellformula:', (layer, _message, formula) => layer.sheets?.onCellFormula(formula)],
  ['referencemarks:', (layer, message) => layer.sheets?.cells.references.onMessage(message)],
  ['referenceclear:', (layer) => layer.sheets?.cells.references.clear()],
  ['invalidatecursor:', (layer, message) => layer.ownCaret.onMessage(message)],
  [
    'invalidatetiles:',
    (layer, message, payload) => layer.onInvalidateTilesMessage(nameArea(layer, message, payload)),
  ],
  ['mousepointer:', ({ map }, _message, name) => showMousePointer(map, name)],
  ['renderfont:', onRenderedFont],
  ['searchnotfound:', (layer, message) => layer.searchResults.onNotFoundMessage(message)],
  ['searchresultselection:', (layer, message) => layer.searchResults.onMessage(message)],
  ['setpart:', (layer, message) => layer.onSetPartMessage(message)],
  ['statechanged:', ({ map }, _message, state) => onStateChanged(map, state)],
  ['status:', (layer, message) => layer.onStatusMessage(message)],
  ['statusupdate:', (layer, message) => layer.onStatusMessage(message)],
  ['textselection:', (layer, message) => layer.onTextSelectionMessage(message)],
  ['textselectioncontent:', (layer, _message, html) => layer.textSelections.setContent(html)],
  ['clipboardchanged', ({ map }, _message, payload) => copyToClipboard(map, payload)],
  ['textselectionend:', (layer, message) => layer.textSelections.onEndMessage(message)],
  ['textselectionstart:', (layer, message) => layer.textSelections.onStartMessage(message)],
  ['cellselectionarea:', (layer, message) => layer.sheets?.cells.range.onMessage(message)],
  ['cellautofillarea:', (layer, message) => layer.sheets?.cells.range.onAutoFillMessage(message)],
  ['complexselection:', ({ textSelections }) => textSelections.onComplexSelection()],
  [
    'windowpaint:',
    (layer, message, _payload, image) => layer.paintedWindows.onDialogPaintMsg(message, image),
  ],
  ['window:', (layer, message) => layer.paintedWindows.onDialogMsg(message)],
  ['vyncommandresult:', ({ map }, _message, result) => onVynCommandResult(map, result)],
  ['rulerupdate:', ({ map }, _message, ruler) => map.fire('rulerupdate', JSON.parse(ruler))],
  ['contextmenu:', ({ map }, _message, menu) => map.fire('qocontextmenu', parseCoreJson(menu))],
  ['invalidateviewcursor:', (layer, message) => layer.viewCursors.onMessage(message)],
  ['viewcursorvisible:', (layer, message) => layer.viewCursors.onVisibleMessage(message)],
  ['cellviewcursor:', (layer, message) => layer.sheets?.cells.others.onMessage(message)],
  ['viewinfo:', (layer, message) => layer.viewList.onMessage(message)],
  ['textviewselection:', (layer, message) => layer.viewSelections.onMessage(message)],
  ['graphicviewselection:', (layer, message) => layer.graphicViewSelections.onMessage(message)],
  ['tableselected:', (layer, message) => layer.tableSelection.onMessage(message)],
  ['editor:', (layer, _message, viewId) => onEditor(layer, Number.parseInt(viewId, 10))],
  ['validitylistbutton:', (layer, message) => layer.sheets?.cells.validity.onMessage(message)],
  ['validityinputhelp:', (layer, message) => layer.sheets?.cells.inputHelp.onMessage(message)],
  ['signaturestatus:', ({ map }, _message, status) => map.onChangeSignStatus(status)],
  ['signeddocumentuploadstatus:', ({ map }, _message, status) => map.onSigiloreUploadStatus(status)],
  ['removesession', onSessionRemoved],
  ['tabulofunctionlist:', ({ map }, _message, list) => openFunctionList(map, list)],
  ['tabstoplistupdate:', ({ map }, _message, tabs) => map.fire('tabstoplistupdate', JSON.parse(tabs))],
  ['context:', ({ map }, _message, payload) => onContext(map, payload)],
  ['formfieldbutton:', ({ map }, _message, button) => map.fire('formfieldbutton', readFormField(button))],
  ['comment:', onComment],
  ['redlinetablemodified:', onChange],
  ['redlinetablechanged:', onChange],
  ['documentbackgroundcolor:', onBackground],
  ['infobar:', ({ map }, _message, payload) => map.fire('infobar', JSON.parse(payload))],
];

/** Messages that nobody knows are dropped. */
export function dispatch(layer: CanvasTileLayer, message: string, image?: DecodedImage): void {
  // The colon in most prefixes is what keeps "textselection:" from catching "textselectionend: …".
  // An entry without one, such as "removesession", catches whatever begins with that word, so a
  // longer name with the same beginning would have to stand before it.
  const entry = handlers.find(([prefix]) => message.startsWith(prefix));
  if (!entry) return;
  const [prefix, handle] = entry;
  // One more character than the prefix is cut off, the blank: "context: Text Table" gives "Text
  // Table". Where the prefix has no colon but the message does, the colon is cut instead and the
  // payload begins with a blank. `parseInt` and `JSON.parse` both put up with that.
  handle(layer, message, message.slice(prefix.length + 1), image);
}

/**
 * The code stays a string when the core sends one and is the number -1 when it does not, so
 * listeners see both types.
 */
function onError({ map }: CanvasTileLayer, message: string): void {
  const { errorCmd: cmd, errorKind: kind, errorCode: code = -1 } = app.socket!.parseServerCmd(message);
  // A command that is not listed, or no command at all, gets id 1.
  const ids: Record<string, number> = { load: 2, save: 5, saveas: 5 };
  map.fire('error', { cmd, kind, code, id: ids[cmd ?? ''] ?? 1 });
}

/**
 * A replay repeats an old message, and the part has to be able to tell that from a new selection.
 */
function onGraphicSelection(layer: CanvasTileLayer, message: string): void {
  layer.graphicSelection.onMessage(message, layer.replay.isUnderWay);
}

/** "EMPTY", or "EMPTY, 3", stands for a whole part. */
function nameArea(layer: CanvasTileLayer, message: string, payload: string): string {
  // A message that names its rectangle goes through as it is.
  if (!payload.startsWith('EMPTY')) return message;
  // Skips "EMPTY" and the character after it: "EMPTY, 3" leaves " 3", which is read as 3. Plain
  // "EMPTY" leaves nothing, which gives NaN.
  const named = Number.parseInt(payload.slice('EMPTY'.length + 1), 10);
  // A text document counts as a single part, 0, even if a number was named. Elsewhere the named
  // part wins, and the selected one stands in for NaN.
  const part = layer.isText() ? 0 : Number.isNaN(named) ? layer.selectedPart : named;
  // Written out as an ordinary message with a rectangle, so that `onInvalidateTilesMessage` has
  // one form to read.
  return `invalidatetiles: part=${part} x=0 y=0 width=${layer.docWidthTwips} height=${layer.docHeightTwips}`;
}

function showMousePointer(map: DocumentMap, name: string): void {
  const { style } = map.getContainer();
  // A name without a cursor of our own is used as a CSS cursor as it is.
  const cursor = Cursor.getCustomCursor(name) ?? name;
  // The core may name the same pointer again and again; comparing first spares needless writes to
  // the style.
  if (style.cursor !== cursor) style.cursor = cursor;
}

function onRenderedFont(
  { map }: CanvasTileLayer,
  message: string,
  _payload: string,
  img?: DecodedImage,
): void {
  // The picture is the fourth argument and not part of the text, which tells the font and the
  // characters that it shows.
  const { font, char } = app.socket!.parseServerCmd(message);
  map.fire('renderfont', { font, char, img });
}

/** The core has copied something by itself, and the browser's clipboard is to have it. */
function copyToClipboard({ clipboard }: DocumentMap, payload: string): void {
  const { mimeType, content } = JSON.parse(payload);
  // Other types are dropped, and so is everything when the map has no clipboard.
  if (mimeType === 'text/plain') clipboard?.takeFromCore(String(content));
}

function onEditor(layer: CanvasTileLayer, viewId: number): void {
  layer.editorId = viewId;
  // Who follows the editor moves on to the new one. Who follows a certain view, or nobody, is left
  // alone.
  if (layer.following === 'editor') layer.followedViewId = viewId;
  const { map } = layer;
  // The editor may be told before the list of views has come. Then there is no name yet, and no
  // event.
  if (map.hasInfoForView(viewId)) map.fire('updateEditorName', { username: map.getViewName(viewId) });
}

/** Somebody may have closed this view from elsewhere. */
function onSessionRemoved(layer: CanvasTileLayer, _message: string, viewId: string): void {
  // The removal of another view's session must not close ours. The number is compared, so a blank
  // before it does no harm.
  if (Number.parseInt(viewId, 10) === layer.viewId) leaveDocument(layer.map);
}

/** The second word says what the selection is, such as "Table"; the first, which application it is in. */
function onContext(map: DocumentMap, payload: string): void {
  // "Text Table" gives "Table". Plain "Text" has no second word, and the context of before then
  // stays in place.
  const [, context] = payload.split(' ');
  if (context === undefined) return;
  // Set before the event, so that listeners who read it from the map find the new one.
  map.context = { context };
  map.fire('contextchange', { context });
}

function onComment(layer: CanvasTileLayer, _message: string, payload: string): void {
  const answer = JSON.parse(payload);
  const { comment } = answer;
  // Falsy when there is no comment, when it is not bound to a cell or when its place cannot be
  // read; the answer then goes out unchanged.
  const cell = comment?.cellPos && Bounds.parse(comment.cellPos);
  // Changes the comment inside `answer`, so this has to come before the event: listeners expect
  // the area in the twips of the tiles, as text.
  if (cell) comment.cellPos = layer.convertToTileTwipsSheetArea(cell).toCoreString();
  layer.map.fire('commentanswer', answer);
}

/**
 * Changes go out under the same event as comments, so its listeners must tell the two apart by
 * what the object holds.
 */
function onChange(layer: CanvasTileLayer, _message: string, payload: string): void {
  layer.map.fire('commentanswer', JSON.parse(payload));
}

function onBackground(layer: CanvasTileLayer, _message: string, payload: string): void {
  if (!layer.isSpreadsheet()) return;
  // Kept without the "#", which is put in front just for the canvas. The value is kept even if
  // there is no canvas container yet.
  layer.coreDocBGColor = payload.trim();
  app.sectionContainer?.setClearColor(`#${layer.coreDocBGColor}`);
}
