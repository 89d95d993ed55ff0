/*
 * Shows an image and reports where it was pressed, by mouse, touch or keyboard. All three ways end
 * in one report function, which sends the point as parts of the width and height, so that the size
 * on the screen does not matter. The keys work on a point of their own, which listenForKeys keeps
 * and publishes as style properties.
 */
import { enableTooltip } from '../../kit/tooltip';
import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';

interface DrawingAreaNode extends WidgetNode {
  image?: string;
  loading?: boolean;
  /** The text is shown over the image. */
  placeholderText?: boolean;
}

/** How far a press of an arrow key goes, as a part of the whole. */
const step = 0.05;

/** A picture that the core paints. It wants to know where one clicks. */
export const drawingarea: BuildWidget = (parent, node: DrawingAreaNode, builder) => {
  const { id, image, text = '', loading, placeholderText } = node;
  const container = builder.append(parent, 'div', 'ui-drawing-area-container');
  if (id) container.id = id;
  // Without an image the empty container stays, with its id but without listeners.
  if (!image) return false;
  const picture = builder.append(container, 'img', 'ui-drawing-area');
  picture.src = image.replaceAll('\\', '');
  picture.alt = text;
  picture.title = text;
  picture.draggable = false;
  enableTooltip(container);
  if (loading)
    builder.append(
      builder.append(container, 'div', 'ui-drawing-area-loader-container'),
      'div',
      'ui-drawing-area-loader',
    );
  if (placeholderText) {
    const placeholder = builder.append(container, 'div', 'ui-drawing-area-placeholder-container');
    builder.append(placeholder, 'span', 'ui-drawing-area-placeholder').textContent = text;
  }

  const report = (x: number, y: number): void =>
    builder.callback('drawingarea', 'click', container, `${x};${y}`);
  // A click 50 pixels from the left and 30 from the top of a picture of 200 by 120 reports
  // "0.25;0.25".
  picture.addEventListener('click', ({ offsetX, offsetY }) =>
    report(offsetX / picture.offsetWidth, offsetY / picture.offsetHeight),
  );
  picture.addEventListener('touchend', (event) => {
    const touch = event.changedTouches[0];
    // The page was scrolled.
    if (!touch || !event.cancelable) return;
    // Else a click would follow.
    event.preventDefault();
    // A touch has no offset within its target, so the corner of the picture is subtracted from its
    // place in the window.
    const { left, top, width, height } = picture.getBoundingClientRect();
    report((touch.clientX - left) / width, (touch.clientY - top) / height);
  });
  // With this role, screen readers leave the arrow keys to the widget.
  container.role = 'application';
  container.ariaLabel = text || _('Preview');
  listenForKeys(container, report);
  return false;
};

/** The keyboard moves a point over the picture and clicks there. */
function listenForKeys(container: HTMLElement, report: (x: number, y: number) => void): void {
  // The point starts in the middle, so Enter before any arrow key reports "0.5;0.5".
  const point = { x: 0.5, y: 0.5 };
  const move = (x: number, y: number): void => {
    // Rounding keeps the steps exact, as 0.55 + 0.05 would give 0.6000000000000001. The limits
    // hold the point on the picture: ten steps to the right reach 1, and an eleventh stays there.
    point.x = Math.max(0, Math.min(1, Number((point.x + x).toFixed(2))));
    point.y = Math.max(0, Math.min(1, Number((point.y + y).toFixed(2))));
    container.style.setProperty('--point-x', `${point.x * 100}%`);
    container.style.setProperty('--point-y', `${point.y * 100}%`);
  };
  const actions: Record<string, () => void> = {
    ArrowLeft: () => move(-step, 0),
    ArrowRight: () => move(step, 0),
    ArrowUp: () => move(0, -step),
    ArrowDown: () => move(0, step),
    Enter: () => report(point.x, point.y),
    ' ': () => report(point.x, point.y),
  };
  container.addEventListener('keydown', (event) => {
    // Other keys, such as Tab, keep their usual effect. Those handled here must not scroll the
    // page as well.
    if (!Object.hasOwn(actions, event.key)) return;
    event.preventDefault();
    actions[event.key]!();
  });
}
