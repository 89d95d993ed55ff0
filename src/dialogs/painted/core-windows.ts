import { Point } from '../../base/geometry';
import { noteWindow } from '../../channel/message-kinds';
import { bars } from '../../kit/toolbar';
import { isControlFocused } from '../../map/control-focus';
import type { FocusableDialog, MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import { dialogState } from '../events';
import { hasGoneOn, tellClosed } from '../gone-on';
import { FormulaInputBar } from './formula-input-bar';
import { PaintedDialog } from './painted-dialog';
import type { PaintedWindow } from './painted-window';
import { readArea, readWindowMessage, toWindowId, type Area, type WindowMessage } from './window-message';

const blinkMs = 600;

/**
 * The windows that the core paints itself: its own dialogs and drop-down lists, what these open on top of them, and the
 * line for formulas above a spreadsheet. The core tells of them, we ask for their pictures and send back what the
 * pointer does there. Keys go to the window that the map's focus names.
 */
export class CoreWindows implements FocusableDialog {
  formulaInputBar: FormulaInputBar | undefined;
  inputBarWidth = 0;
  inputBarHeight = 0;
  private map!: DocumentMap;
  private readonly dialogs = new Map<number, PaintedDialog>();
  private repaintCount = 0;

  onAdd(map: DocumentMap): void {
    this.map = map;
    map.coreWindows = this;
    map.on('window', (event) => this.onMessage(event));
    map.on('windowpaint', (event) => this.onPaint(event));
    map.on('docloaded', ({ status }) => !status && this.forgetAll());
    map.on('closepopups', () => this.sortedIds().forEach((id) => this.closeDialog(id, true)));
    map.on('zoomend', () => this.windows.forEach((window) => window.sharpen()));
    map.on('editorgotfocus', () => this.hideCarets());
    map.on('changefocuswidget', (event) => this.onFocusChange(event));
    map.on('userplace', () => this.formulaInputBar?.caret.setPlaceless(map.textInput.isPlaceless));
    map.on('cellwriting', ({ isWriting }) => {
      // The next key is for the sheet.
      if (!isWriting && map.formulaBarHasFocus()) map.fire('editorgotfocus');
    });
    // Some of what lies over the document keeps the mouse from it. Of a release in a list, the core hears first.
    const onMouse = ({ target }: MouseEvent): void => this.closeLists(target as Node);
    for (const type of ['mouseup', 'wheel'] as const)
      document.addEventListener(type, onMouse, { capture: true, passive: true });
    document.addEventListener('mouseup', () => this.closeLists());
  }

  // ---- For others -------------------------------------------------------------------------------------------

  hasOpenedDialog(): boolean {
    return this.dialogs.size > 0;
  }

  /** Tells the user that it has to be dealt with first. */
  blinkOpenDialog(): void {
    const frames = [...document.getElementsByClassName('qokdialog_container')];
    for (const frame of frames) frame.classList.add('qokblink');
    setTimeout(() => frames.forEach((frame) => frame.classList.remove('qokblink')), blinkMs);
  }

  isFormulaBar(id: number | string): boolean {
    return this.formulaInputBar !== undefined && this.formulaInputBar.id === toWindowId(id);
  }

  /** Where one writes in the line above the sheet, from its corner. Undefined for who writes elsewhere. */
  get caretInLine(): Point | undefined {
    // The focus is there right after a click, when the core has yet to put its caret there.
    return this.isFormulaBar(this.map.getWinId()) ? this.formulaInputBar?.caretPlace : undefined;
  }

  focus(id: number | string, acceptInput?: boolean): void {
    const window = this.find(toWindowId(id));
    if (!window || (window.isFormulaBar && !window.caret.isVisible)) return;
    this.map.setWinId(id);
    this.map.focus(acceptInput);
  }

  /** Without more than the id, nothing is selected there any more. */
  updateTextSelection(id: number | string, message?: WindowMessage): void {
    if (!this.isFormulaBar(id)) return;
    const { areas, hasStartHandle, hasEndHandle } = message ?? {};
    this.formulaInputBar?.textSelection.update(areas, hasStartHandle, hasEndHandle);
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  private onMessage(event: MapEvents['window']): void {
    const message = readWindowMessage(event);
    if (!message) return;
    const { id, action } = message;
    if (action === 'created') {
      this.create(message);
      return;
    }
    const window = this.find(id);
    const parent = this.findParentOf(id);
    if (action === 'invalidate' && (window || parent)) {
      this.repaintCount += 1;
      if (isBroken(message.area)) return;
    }
    if (window) this.actions[action ?? '']?.(window, message);
    else if (parent) parent.changeChild(message);
    else if (action === 'close' && id === toWindowId(dialogState.mobileDialogId))
      this.map.fire('closemobilewizard', { windowId: id });
  }

  private create(message: WindowMessage): void {
    const { id, type } = message;
    noteWindow(id, type === 'tabulo-input-win');
    if (type === 'tabulo-input-win') this.launchInputBar(message);
    else if (type === 'child' || type === 'tooltip') this.find(message.parentId)?.openChild(message);
    // Phones show dialogs as their own panel, from a description.
    else if ((type === 'dialog' || type === 'dropdown') && !mode.isMobile()) {
      if (message.title || !hasGoneOn()) this.launchDialog(message);
      else tellClosed(id);
    }
  }

  private readonly actions: Record<string, (window: PaintedWindow, message: WindowMessage) => void> = {
    invalidate: (window, { area }) => window.requestPaint(area),
    size_changed: (window, message) => {
      if (window instanceof FormulaInputBar) this.launchInputBar(message);
      else if (window instanceof PaintedDialog) {
        window.resize(message.width, message.height);
        window.requestPaint();
      }
    },
    cursor_invalidate: ({ caret }, { area }) => area && caret.moveTo(area.x, area.y, area.height),
    cursor_visible: ({ id, caret }, { isCursorVisible }) => {
      caret.isVisible = isCursorVisible;
      if (!isCursorVisible) {
        caret.hide();
        return;
      }
      caret.show();
      this.map.fire('changefocuswidget', { winId: id, dialog: this, acceptInput: true });
    },
    text_selection: ({ id }, message) => this.updateTextSelection(id, message),
    title_changed: (window, { title }) => {
      if (title && window instanceof PaintedDialog) window.title = title;
    },
    hide: (window) => window.setShown(false),
    show: (window) => window.setShown(true),
    close: (window) => {
      if (window instanceof FormulaInputBar) this.closeInputBar();
      else this.closeDialog(window.id, false);
    },
  };

  private onPaint({ id, img, rectangle }: MapEvents['windowpaint']): void {
    const windowId = toWindowId(id);
    const parent = this.findParentOf(windowId);
    const window = this.find(windowId);
    if (parent) parent.child?.paint(img);
    else if (window) this.paint(window, img, rectangle);
  }

  private paint(window: PaintedWindow, image: ImageBitmap, rectangle: string | undefined): void {
    // The core has yet to paint it as wide as there is room.
    if (window.isFormulaBar && this.map.updateFormulaBar()) return;
    const { x = 0, y = 0 } = readArea(rectangle) ?? {};
    window.paint(image, { x: x || 0, y: y || 0 });
    if (!window.isFormulaBar) this.map.fire('changefocuswidget', { winId: window.id, dialog: this });
  }

  // ---- Dialogs ----------------------------------------------------------------------------------------------

  private launchDialog({ id, width, height, title = '', place }: WindowMessage): void {
    if (globalThis.ThisIsTheiOSApp) bars.get('editbar')?.disable('closemobile');
    this.dialogs.get(id)?.remove();
    this.dialogs.delete(id);
    this.closeLists();
    const dialog = new PaintedDialog(this.map, {
      id,
      width,
      height,
      title,
      place: place && this.toPage(place, width),
      onClose: () => this.closeDialog(id, true),
      repaintCount: () => this.repaintCount,
    });
    this.dialogs.set(id, dialog);
    dialog.requestPaint();
  }

  /** From twips of the document, for a window of that width. Undefined when that is out of sight. */
  private toPage({ x, y }: { x: number; y: number }, width: number): Point | undefined {
    const { map } = this;
    const position = map.docLayer?.twipsToLatLng(new Point(x, y));
    const place = position && map.latLngToContainerPoint(position);
    // Beside the headers of a sheet, it begins further in than what is around it.
    const corner = map.getContainer().getBoundingClientRect();
    if (!place || place.x < 0 || place.y < 0) return undefined;
    // Where a sheet runs from right to left, that is the window's right edge.
    if (map.docLayer?.isSheetRTL()) place.x = Math.max(0, corner.width - place.x - width);
    return place._add(new Point(corner.left, corner.top));
  }

  /** With `notify`, it is the user who wants that, and the core has yet to hear of it. */
  closeDialog(id: number | string, notify: boolean): void {
    const { map } = this;
    const windowId = toWindowId(id);
    // Windows that were opened from this one close with it.
    for (const later of this.sortedIds()) if (later > windowId) this.closeDialog(later, true);
    if (globalThis.ThisIsTheiOSApp) bars.get('editbar')?.enable('closemobile');
    if (notify) {
      tellClosed(windowId);
      // The core may ask before it loads a document. Who doesn't answer doesn't want the document.
      if (!map.docLoadedOnce && !dialogState.firstDialogHandled) map.leave();
    }
    this.dialogs.get(windowId)?.remove();
    this.dialogs.delete(windowId);
    map.fire('editorgotfocus');
    // A list closes for who clicks into a field as well, and goes on there.
    if (!isControlFocused(map)) map.focus();
  }

  /** They are gone as soon as the user clicks anywhere, or scrolls: they would stay behind. `place` is in what stays. */
  private closeLists(place: Node | null = null): void {
    for (const { id, isPopup, element } of this.dialogs.values())
      if (isPopup && !element.contains(place)) this.closeDialog(id, true);
  }

  /** The core of a new connection knows none of them. */
  private forgetAll(): void {
    for (const id of this.sortedIds()) this.closeDialog(id, false);
    if (!this.map.editorHasFocus()) this.map.fire('editorgotfocus');
    this.formulaInputBar?.child?.remove();
    this.formulaInputBar = undefined;
  }

  /** Those that opened last come first. */
  private sortedIds(): number[] {
    return [...this.dialogs.keys()].sort((one, other) => other - one);
  }

  // ---- The line for formulas --------------------------------------------------------------------------------

  private launchInputBar({ id, place, width, height, lineCount }: WindowMessage): void {
    const holder = document.getElementById('tabulo-inputbar');
    if (!holder) return;
    const bar = this.formulaInputBar;
    const left = place?.x || bar?.left || 0;
    const top = place?.y || bar?.top || 0;
    const shape = { left, top, width, height, lineCount };
    if (bar?.id === id) {
      bar.adjust(shape);
      return;
    }
    bar?.remove();
    setWrapperDisplay('block');
    this.formulaInputBar = new FormulaInputBar(this.map, id, holder, shape);
    this.inputBarWidth = width;
    this.inputBarHeight = height;
    this.formulaInputBar.requestPaint();
  }

  private closeInputBar(): void {
    this.formulaInputBar?.remove();
    this.formulaInputBar = undefined;
    setWrapperDisplay('');
    this.map.focus();
  }

  // ---- Focus ------------------------------------------------------------------------------------------------

  private onFocusChange({ winId, acceptInput }: MapEvents['changefocuswidget']): void {
    if (Number(winId) === 0) {
      this.hideCarets();
      return;
    }
    this.focus(winId, acceptInput);
    this.map.fire('formulabarfocus');
  }

  private hideCarets(): void {
    for (const { caret } of this.windows) caret.hide();
  }

  // ---- Finding ----------------------------------------------------------------------------------------------

  private get windows(): PaintedWindow[] {
    const bar = this.formulaInputBar;
    return [...this.dialogs.values(), ...(bar ? [bar] : [])];
  }

  private find(id: number): PaintedWindow | undefined {
    return this.isFormulaBar(id) ? this.formulaInputBar : this.dialogs.get(id);
  }

  private findParentOf(childId: number): PaintedWindow | undefined {
    return this.windows.find(({ child }) => child?.id === childId);
  }
}

function isBroken(area: Area | undefined): boolean {
  return area !== undefined && (Number.isNaN(area.x + area.y) || area.width < 0 || area.height < 0);
}

function setWrapperDisplay(display: string): void {
  const wrapper = document.getElementById('tabulo-inputbar-wrapper');
  if (wrapper) wrapper.style.display = display;
}
