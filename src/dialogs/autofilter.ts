/*
 * Shows the filter list of a column, and a submenu beside it, from widget trees that arrive as map
 * events. `onTree` takes each tree for a close, a submenu or a list. `open` and `openSubMenu` then
 * make a box, and `fill` builds its widgets and places it; where the list ended up is kept, since
 * the submenu is placed from there. Updates replace single widgets in the box that has their id.
 * Escape or a release on the map sends a cancel, while the boxes are taken out by `close`.
 */
import { removeAccessKey } from '../base/command-labels';
import { focusable, keepTabInside } from '../kit/tab-stops';
import type { DocumentMap } from '../map/map';
import { fitInto, placeInView, type Spot } from './autofilter-place';
import { WidgetBuilder } from './builder';
import { findById } from './element-index';
import { hasGoneOn, tellClosed } from './gone-on';
import { leaveAnswered } from './leave-answered';
import { isUnseen, type WidgetChange, type WidgetNode } from './nodes';
import { replaceControl } from './replace-control';

const cssClass = 'autofilter wiredialog';
/** How far a submenu lies over the box that it belongs to. */
const submenuOverlap = { x: 30, y: 50 };

/**
 * What opens at the filter button of a column: its values, and perhaps a submenu beside them. The core decides when it
 * closes; we only ask for that.
 */
export class AutofilterDropdown {
  private map!: DocumentMap;
  private container: HTMLElement | undefined;
  private subMenu: HTMLElement | undefined;
  /**
   * One builder for each box, as each holds the window id of its own tree.
   */
  private builder!: WidgetBuilder;
  private subMenuBuilder!: WidgetBuilder;
  /**
   * Where the list really is, after `fitInto` may have moved it.
   */
  private position: Spot = { x: 0, y: 0 };
  /** The release of the press that opened it does not close it. */
  private isPressedSince = false;
  /**
   * Its signal is on every listener of `onAdd`, so one abort takes them all away.
   */
  private readonly ended = new AbortController();

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.builder = new WidgetBuilder({ map, cssClass });
    this.subMenuBuilder = new WidgetBuilder({ map, cssClass });
    const { signal } = this.ended;
    map.on('autofilterdropdown', (tree) => this.onTree(tree), signal);
    map.on('wiredialogupdate', ({ data }) => this.onUpdate(data), signal);
    map.on('closepopups', () => this.onClosePopup(), signal);
    map.on('mouseup', () => this.isPressedSince && this.onClosePopup(), signal);
    map.on('docloaded', ({ status }) => !status && this.close(), signal);
    // Capturing on the window sees the press even if something further in stops it from bubbling.
    window.addEventListener('pointerdown', () => (this.isPressedSince = true), { signal, capture: true });
  }

  onRemove(): void {
    this.ended.abort();
    this.close();
  }

  private onTree(tree: WidgetNode): void {
    if (tree.action === 'close') {
      this.close();
      this.map.focus();
      return;
    }
    leaveOutDocked(tree);
    // A tree that follows an open list is let through without asking `hasGoneOn`, since it takes
    // the place of that list.
    if (isSubMenu(tree)) this.openSubMenu(tree);
    else if (this.container || !hasGoneOn()) this.open(tree);
    else tellClosed(tree.id ?? '');
  }

  private open(tree: WidgetNode): void {
    // This drops the submenu too, as it belonged to the list that goes.
    this.close();
    const room = document.getElementById('document-container');
    if (!room) return;
    this.isPressedSince = false;
    const box = createBox(tree.id);
    // In the page before it is filled: `fill` measures the box and sets the focus, and neither
    // works on a detached element.
    room.append(box);
    this.container = box;
    this.position = this.fill(box, tree, this.builder, this.findAnchor(tree));
  }

  private openSubMenu(tree: WidgetNode): void {
    const { container, position } = this;
    if (!container) return;
    this.subMenu?.remove();
    const frame = document.createElement('div');
    frame.className = 'autofilter-container-submenu';
    // The frame has the id, not the box in it, because `onUpdate` compares the id of what
    // `subMenu` holds.
    frame.id = tree.id ?? '';
    frame.hidden = isUnseen(tree);
    const box = createBox();
    frame.append(box);
    container.after(frame);
    this.subMenu = frame;
    // With a list at x 100 that is 250 wide, the submenu starts at 100 + 250 - 30 = 320, and 50
    // below the top of the list.
    this.fill(box, tree, this.subMenuBuilder, {
      x: position.x + container.offsetWidth - submenuOverlap.x,
      y: position.y + submenuOverlap.y,
    });
  }

  private fill(box: HTMLElement, tree: WidgetNode, builder: WidgetBuilder, anchor: Spot): Spot {
    builder.windowId = tree.id ?? null;
    builder.buildTree(box, [tree]);
    box.firstElementChild?.setAttribute('dir', document.documentElement.dir);
    box.addEventListener('keydown', this.onKeyDown);
    box.addEventListener('click', this.onClick);
    box.addEventListener('mousedown', keepKeyboard);
    keepTabInside(box);
    const { clientWidth: width, clientHeight: height } = document.getElementById('document-container')!;
    // Measured after the widgets are built, as an empty box would seem to fit nearly anywhere.
    const size = { width: box.offsetWidth, height: box.offsetHeight };
    const place = fitInto(anchor, size, { width, height });
    box.style.marginLeft = `${place.x}px`;
    box.style.marginTop = `${place.y}px`;
    // A submenu without an OK button leaves the focus where it was.
    findById(box, 'ok')?.focus({ preventScroll: true });
    return place;
  }

  private findAnchor({ posx, posy }: WidgetNode): Spot {
    const { map } = this;
    const point = { x: Number(posx ?? 0), y: Number(posy ?? 0) };
    // Where a header ends, from device pixels to CSS pixels: one that starts at 20 and is 40 wide
    // ends at 60, which is 30 at a `dpiScale` of 2. Without a header it is 0.
    const sizeOf = (name: 'row header' | 'column header', axis: 0 | 1): number => {
      const header = app.sectionContainer?.getSectionWithName(name);
      // Outline groups may stand before it.
      return header ? (header.myTopLeft[axis] + header.size[axis]) / app.dpiScale : 0;
    };
    return placeInView(point, {
      scale: map.getZoomScale(map.getZoom(), map.options.defaultZoom),
      topLeft: map.getTopLeftPoint(),
      split: map.getSplitPanesContext()?.getSplitPos() ?? { x: 0, y: 0 },
      headers: { x: sizeOf('row header', 0), y: sizeOf('column header', 1) },
      rightPixels: map.getContainer().offsetLeft + map.getSize().x,
      isRightToLeft: map.docLayer?.isSheetRTL() ?? false,
    });
  }

  private onUpdate({ jsontype, id, control }: WidgetChange): void {
    if (jsontype !== 'autofilter' || !this.container || !control) return;
    const targets = [
      [this.container, this.builder],
      [this.subMenu, this.subMenuBuilder],
    ] as const;
    // An update for a window that isn't open here finds no pair, and is dropped.
    const [target, builder] = targets.find(([element]) => element && element.id === id) ?? [];
    if (target && builder) replaceControl(target, control, builder);
  }

  /**
   * Acts as if Cancel had been pressed in the list, also while a submenu is open. Nothing is
   * removed here; that waits for the core's close in `onTree`.
   */
  private onClosePopup(): void {
    if (this.container) this.builder.callback('pushbutton', 'click', { id: 'cancel' }, null);
  }

  private leave(): void {
    if (this.container) leaveAnswered(this.container, () => this.map.focus());
  }

  /**
   * Tells the core nothing, and may run with nothing open, as it does before each new list.
   */
  private close(): void {
    this.container?.remove();
    this.subMenu?.remove();
    this.container = this.subMenu = undefined;
    this.builder.windowId = null;
    this.subMenuBuilder.windowId = null;
  }

  /**
   * `closest` also accepts a click on something inside a button. An OK that Enter has pressed
   * arrives here as well, since `click()` bubbles.
   */
  private readonly onClick = ({ target }: Event): void => {
    if (target instanceof Element && target.closest('#ok, #cancel, #menu')) this.leave();
  };

  private readonly onKeyDown = (event: KeyboardEvent): void => {
    const { key, target, isComposing, defaultPrevented } = event;
    // The box hears a key after the widgets in it, so one that a widget has already dealt with
    // isn't used twice.
    if (isComposing || defaultPrevented) return;
    if (key === 'Escape') {
      this.onClosePopup();
      this.leave();
    } else if (key === 'Enter' && target instanceof Element && target.matches('input, [aria-checked]')) {
      // What was just typed may not have been told yet.
      if (target instanceof HTMLInputElement && target.type === 'text')
        target.dispatchEvent(new Event('change'));
      // Looked up in the list, so Enter in a submenu confirms the list it belongs to.
      if (this.container) findById(this.container, 'ok')?.click();
    } else return;
    // Reached by Escape and by an Enter that was taken; other keys keep their usual effect.
    event.preventDefault();
  };
}

/** What is docked to the list comes later as a tree of its own. */
function leaveOutDocked(tree: WidgetNode): void {
  // Changes the tree itself: a container followed by a docked window keeps just the container. A
  // single child stays, whatever its type.
  const { children } = tree;
  if (!children || children.length === 1) return;
  const docked = children.findIndex(({ type }) => type === 'dockingwindow');
  if (docked >= 0) tree.children = children.slice(0, docked);
}

/** The core doesn't tell. But the list of values always has more in it: the values, a search field and buttons. */
function isSubMenu({ children }: WidgetNode): boolean {
  // The widgets lie two containers below the window. Two visible ones and a hidden one count as
  // two, which makes a submenu.
  const parts = children?.[0]?.children?.[0]?.children ?? [];
  return parts.filter(({ visible }) => visible !== false).length < 3;
}

function createBox(id = ''): HTMLElement {
  const box = document.createElement('div');
  box.className = 'autofilter-container';
  box.id = id;
  box.role = 'dialog';
  box.ariaLabel = removeAccessKey(_('Auto~Filter'));
  return box;
}

/** A press beside the widgets leaves the keyboard where it is. It would go to the cells behind. */
function keepKeyboard(event: MouseEvent): void {
  const { currentTarget: box, target } = event;
  // `closest` may climb past the box to something focusable around it, which is why the next line
  // asks whether the box contains it.
  const widget = target instanceof Element && target.closest(`label, ${focusable}`);
  if (!widget || !(box as Element).contains(widget)) event.preventDefault();
}
