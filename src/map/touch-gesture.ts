import { Point, type LatLng } from '../base/geometry';
import { isIOS } from '../base/ios';
import { Gestures, minSwipeVelocity, type Gesture } from '../kit/gestures';
import type { DocumentLayer } from '../document/document-layer';
import { Handler } from './handler';
import { VYNKey, VYNModifier } from '../channel/key-codes';
import { KineticScroll } from './kinetic-scroll';
import type { DocumentMap } from './map';
import { moveWithText, QOButtons } from './mouse-handler';
import { PinchZoom } from './pinch-zoom';
import type { Click } from '../document/input-forwarding';
import { dragUnder, postMouse, type TouchDrag } from './touch-drags';

/** In this time the core tells what a first click has selected. */
const selectionMs = 300;

/** Phones and tablets: turns what fingers do on the document into clicks, keys, drags, scrolling and zooming. */
export class TouchGesture extends Handler {
  /** The about box borrows the triple tap. */
  readonly gestures: Gestures;
  private readonly kineticScroll = new KineticScroll(this.map);
  private readonly pinchZoom = new PinchZoom(this.map);
  /** Where the finger was put down. Once it moves, it drags what is there: the core may tell of a shape anew until then. */
  private touched: PointerEvent | undefined;
  private pressedMs = 0;
  /** Of the finger on the screen, or the last one. */
  private drag: TouchDrag | undefined;
  /** Where a finger has rested last, in twips. */
  private readonly pressedPlace = { x: 0, y: 0 };
  private pressTimer: ReturnType<typeof setTimeout> | undefined;
  /** A finger rests on a handle, and has not dragged it yet. */
  private resting: Gesture | undefined;

  constructor(map: DocumentMap) {
    super(map);
    // From now on only we drag the map, and its container's mouse events are none of ours.
    map.dragging.disable();
    map.dragging.draggable.manualDrag = true;
    map.routePageEvents('off');

    const untilUnload = new AbortController();
    const { signal } = untilUnload;
    map.on('unload', () => untilUnload.abort());
    const container = map.getContainer();
    this.gestures = new Gestures(container, signal);
    // The browser would follow each touch up with a click, and a long one with its own menu.
    const types = ['touchstart', 'touchmove', 'touchend', 'touchcancel', 'mousedown', 'mousemove', 'mouseup'];
    for (const type of types)
      container.addEventListener(type, (event) => event.preventDefault(), { signal, passive: false });
    for (const type of ['mouseup', 'touchend'])
      document.addEventListener(type, () => this.onRelease(), { signal, passive: true });
  }

  protected override addHooks(signal: AbortSignal): void {
    const { gestures, kineticScroll, pinchZoom } = this;
    gestures.on('input', this.onInput, signal);
    gestures.on('tap', this.onTap, signal);
    gestures.on('tripletap', this.onTripleTap, signal);
    gestures.on('panstart', this.onPanStart, signal);
    gestures.on('panmove', this.onPanMove, signal);
    gestures.on('panend', this.onPanEnd, signal);
    gestures.on('swipe', this.onSwipe, signal);
    gestures.on('pinchstart', this.onPinchStart, signal);
    gestures.on('pinchmove', pinchZoom.move, signal);
    gestures.on('pinchend', pinchZoom.end, signal);
    this.map.on('updatepermission', ({ perm }) => this.onPermission(perm), signal);
    this.map.on('textmoved', (move) => moveWithText(this.pressedPlace, move), signal);
    this.onPermission(this.map.permission);
    signal.addEventListener('abort', () => {
      this.onPermission(undefined);
      kineticScroll.stop();
      clearTimeout(this.pressTimer);
    });
  }

  /** For readers, a finger neither selects words nor opens menus. */
  private onPermission(permission: string | undefined): void {
    const change = permission === 'edit' ? 'on' : 'off';
    this.gestures[change]('doubletap', this.onDoubleTap);
    this.gestures[change]('press', this.onPress);
  }

  /** Handles that were dragged may have switched us off, or asked us not to pan. */
  private onRelease(): void {
    this.enable();
    globalThis.IgnorePanning = false;
    const { resting, map } = this;
    this.resting = undefined;
    // Who presses long where the caret is has touched its handle, but means the menu.
    const caret = map.docLayer?.ownCaret;
    if (resting && caret?.isVisible() && caret.bounds)
      this.openMenu(caret.bounds.getCenter(), resting.srcEvent);
  }

  private readonly onInput = ({ srcEvent, pointer, isFirst }: Gesture): void => {
    if (this.isBlocked()) {
      this.touched = undefined;
      return;
    }
    this.map.notifyActive();
    if (isFirst) {
      this.kineticScroll.catch();
      this.touched = pointer;
      this.resting = undefined;
      this.pressedMs = Date.now();
    }
    srcEvent.preventDefault();
    srcEvent.stopPropagation();
  };

  // ---- Taps -------------------------------------------------------------------------------------------------

  private readonly onTap = ({ pointer, target, srcEvent, tapCount }: Gesture): void => {
    const { map } = this;
    const { docLayer: layer } = map;
    if (!layer || !this.canTouchDocument() || tapCount > 1) return;
    map.fire('closemobilewizard');
    // It means the comment, and not the shape below its marker.
    if (target instanceof Element && target.classList.contains('annotation-marker')) return;
    if (target instanceof Element && target.classList.contains('spreadsheet-drop-down-marker')) {
      map.fire('dropdownmarkertapped');
      return;
    }
    map.fire('closepopups');
    map.fire('editorgotfocus');
    map.fire('turntodocument');
    map.contextMenu?.onPress({ originalEvent: srcEvent });

    const position = map.mouseEventToLatLng(pointer);
    const cursor = layer.sheets?.cells.cursor;
    const isOnCell =
      layer.docType === 'spreadsheet' &&
      !layer.graphicSelection.isAny &&
      Boolean(cursor?.bounds.contains(position));
    const opensCell = isOnCell && map.isPermissionEdit() && !cursor?.isForFormula;
    // The key is for the cell that the core is at. Right after another tap, that may be another one.
    if (!opensCell || !app.socket!.delivery.isCellKnown) this.click(position);
    if (opensCell) this.editCell();
    // Phones open their keyboard for whoever is going to type.
    map.focus(
      layer.graphicSelection.isAny ? layer.ownCaret.isVisible() : isOnCell || layer.docType === 'text',
    );
  };

  private readonly onDoubleTap = ({ pointer }: Gesture): void => {
    const { map } = this;
    const { docLayer: layer } = map;
    if (!layer || !this.canTouchDocument()) return;
    const hasGraphic = layer.graphicSelection.isAny;
    if (layer.docType === 'spreadsheet' && !hasGraphic) this.editCell();
    else this.click(map.mouseEventToLatLng(pointer), { count: 2 });
    // A shape opens its text on a double tap, but iPhones do not wait with the keyboard until the core tells.
    const isSlideOnIOS = isIOS() && layer.docType === 'presentation';
    map.focus(!hasGraphic || layer.ownCaret.isVisible() || isSlideOnIOS);
  };

  readonly onTripleTap = ({ pointer }: Gesture): void => {
    if (!this.map.docLayer || !this.canTouchDocument()) return;
    this.click(this.map.mouseEventToLatLng(pointer), { modifier: VYNModifier.CTRL });
  };

  // ---- Long press -------------------------------------------------------------------------------------------

  /** Opens the core's menu for what is selected. Where nothing is, the word or shape under the finger gets selected. */
  private readonly onPress = (gesture: Gesture): void => {
    const { map } = this;
    const { pointer, srcEvent } = gesture;
    const { docLayer: layer } = map;
    if (!layer || !this.canTouchDocument()) return;
    const position = map.mouseEventToLatLng(pointer);
    map.fire('closepopups');
    if (layer.textSelections.contains(position) || isOnObject(layer, position)) {
      this.openMenu(position, srcEvent);
      return;
    }
    // A finger that rests on a handle may be about to drag it.
    if (globalThis.IgnorePanning) {
      this.resting = gesture;
      return;
    }
    this.click(position);
    const { pressedPlace: place } = this;
    Object.assign(place, layer.latLngToTwips(position));
    // A double click at once would open the text of a shape or a cell for editing.
    this.pressTimer = setTimeout(() => {
      const positionNow = layer.twipsToLatLng(new Point(place.x, place.y));
      if (!layer.ownCaret.isAtMisspelledWord && !isOnObject(layer, positionNow))
        this.click(positionNow, { count: 2 });
      this.openMenu(positionNow, srcEvent);
    }, selectionMs);
  };

  private openMenu(position: LatLng, originalEvent: Gesture['srcEvent']): void {
    // The menu may cover the document, or make room for itself. A finger that goes on now drags nothing there.
    this.touched = undefined;
    // It is about the document, wherever one has written until now.
    this.keepFocus();
    this.map.contextMenu?.onPress({ originalEvent });
    this.click(position, { buttons: QOButtons.right });
  }

  // ---- Drags and scrolling ----------------------------------------------------------------------------------

  private readonly onPanStart = ({ pointer }: Gesture): void => {
    this.resting = undefined;
    this.drag = undefined;
    if (this.isBlocked() || globalThis.IgnorePanning) return;
    this.drag = this.touched && dragUnder(this.map, this.touched);
    this.drag?.start(pointer);
    this.keepFocus();
  };

  private readonly onPanMove = ({ pointer, velocityX, velocityY }: Gesture): void => {
    if (this.isBlocked() || globalThis.IgnorePanning) return;
    if (Math.max(Math.abs(velocityX), Math.abs(velocityY)) < minSwipeVelocity) this.kineticScroll.release();
    this.drag?.move(pointer);
  };

  /** Also when the UI was blocked meanwhile: a drag that began must end. */
  private readonly onPanEnd = ({ pointer }: Gesture): void => {
    if (!this.drag) return;
    this.drag.end(pointer);
    this.keepFocus();
  };

  private readonly onSwipe = (gesture: Gesture): void => {
    if (this.isBlocked() || this.map.scrollingIsHandled || !this.drag?.canBeThrown) return;
    this.kineticScroll.start(gesture);
  };

  private readonly onPinchStart = (gesture: Gesture): void => {
    // Fingers that stop a glide rarely mean to zoom.
    if (!this.isBlocked() && !this.kineticScroll.hasCaught) this.pinchZoom.start(gesture);
  };

  // ---- Helpers ----------------------------------------------------------------------------------------------

  private isBlocked(): boolean {
    return this.map.uiManager.isUIBlocked();
  }

  /** A finger on a scroll bar does not mean the text below it. */
  private canTouchDocument(): boolean {
    return !this.isBlocked() && !this.map.scrollingIsHandled;
  }

  /** The phone's keyboard stays as it is. */
  private keepFocus(): void {
    this.map.focus(this.map.canAcceptKeyboardInput());
  }

  private editCell(): void {
    this.map.docLayer?.inputForwarding.postKey('input', 0, VYNKey.F2);
  }

  private click(position: LatLng, click?: Click): void {
    const { pressedMs } = this;
    for (const type of ['buttondown', 'buttonup'] as const)
      postMouse(this.map, type, position, { ...click, pressedMs });
  }
}

function isOnObject(layer: DocumentLayer, position: LatLng): boolean {
  const isOnGraphic = layer.graphicSelection.isAny && layer.graphicSelection.bounds.contains(position);
  return isOnGraphic || Boolean(layer.sheets?.cells.cursor.bounds.contains(position));
}
