import { Point } from '../base/geometry';
import type { Gesture } from '../kit/gestures';
import type { DocumentMap } from './map';
import { asMouse, startMapDrag } from './touch-drags';

/** After so long the document glides at a third of its speed. */
const slowDownMs = 650;
const usualFrameMs = 1000 / 60;
/** In pixels per millisecond. Nobody sees anything slower. */
const restingSpeed = 0.2 / 32;

/**
 * Lets the document glide on when a finger throws it, at first as fast as the finger was, then ever slower. To the
 * rest of the page this is one more drag of the map, with the same limits.
 */
export class KineticScroll {
  /** When it was thrown. */
  private velocity = new Point(0, 0);
  private glidedMs = 0;
  private lastFrameAt: number | undefined;
  private thrownBy!: PointerEvent;
  /** Where the pane should be by now. When it is not, there is an end in the way. */
  private expected = new Point(0, 0);
  private frame = 0;
  /** Of the glide that was stopped by the finger now on the screen. */
  private caughtVelocity: Point | undefined;

  constructor(private readonly map: DocumentMap) {}

  /** The finger on the screen has stopped a glide. */
  get hasCaught(): boolean {
    return this.caughtVelocity !== undefined;
  }

  /** A finger came down, and what glides stops under it. */
  catch(): void {
    this.caughtVelocity = this.frame ? this.velocity : undefined;
    this.stop();
  }

  /** The finger takes its time, so that its next throw counts for itself. */
  release(): void {
    this.caughtVelocity = undefined;
  }

  start({ pointer, velocityX, velocityY }: Gesture): void {
    this.stop();
    this.velocity = new Point(
      addUp(velocityX, this.caughtVelocity?.x),
      addUp(velocityY, this.caughtVelocity?.y),
    );
    this.thrownBy = pointer;
    this.glidedMs = 0;
    this.lastFrameAt = undefined;
    startMapDrag(this.map, pointer);
    // What we ask for shows in the next frame, so the way until then must not wait for it.
    this.glide(Math.max(0, usualFrameMs - timeSinceFrame()));
    this.frame = requestAnimationFrame(this.onFrame);
  }

  stop(): void {
    if (!this.frame) return;
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.map.dragging.draggable.onUp(asMouse('mouseup', this.thrownBy));
    if (app.file.fileBasedView) this.map.docLayer?.fileBasedView.checkSelectedPart();
  }

  private readonly onFrame = (now: number): void => {
    const position = this.map.getMapPanePos();
    const canMove = (axis: 'x' | 'y'): boolean =>
      Math.abs(this.velocity[axis]) * speedAfter(this.glidedMs) > restingSpeed &&
      Math.abs(position[axis] - this.expected[axis]) < 0.01;
    if (!canMove('x') && !canMove('y')) {
      this.stop();
      return;
    }
    this.glide(this.lastFrameAt === undefined ? usualFrameMs : now - this.lastFrameAt);
    this.lastFrameAt = now;
    this.map.docLayer?.tilePrefetch.cancel();
    this.map.docLayer?.tilePrefetch.fetch(true);
    this.frame = requestAnimationFrame(this.onFrame);
  };

  /** Goes exactly the way that belongs to this time, so that the document moves evenly on any display. */
  private glide(durationMs: number): void {
    const before = speedAfter(this.glidedMs);
    this.glidedMs += durationMs;
    this.moveBy(this.velocity.multiplyBy(slowDownMs * (before - speedAfter(this.glidedMs))));
  }

  private moveBy(distance: Point): void {
    const { draggable } = this.map.dragging;
    const { clientX, clientY } = this.thrownBy;
    const position = this.map.getMapPanePos();
    this.expected = position.add(distance);
    draggable.startPoint = new Point(clientX, clientY);
    draggable.startPos = position;
    draggable.onMove({
      ...asMouse('mousemove', this.thrownBy),
      clientX: clientX + distance.x,
      clientY: clientY + distance.y,
      autoscroll: true,
    });
  }
}

function timeSinceFrame(): number {
  return performance.now() - Number(document.timeline.currentTime);
}

/** As a part of the speed at the throw. */
function speedAfter(glidedMs: number): number {
  return Math.exp(-glidedMs / slowDownMs);
}

/** Throws in the same direction add up. */
function addUp(velocity: number, caughtVelocity = 0): number {
  return velocity * caughtVelocity > 0 ? velocity + caughtVelocity : velocity;
}
