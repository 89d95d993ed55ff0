import type { CanvasSection } from './canvas-section';

export interface AnimationOptions {
  /** In milliseconds. Without it, the animation goes on until somebody stops it. */
  duration?: number;
  /** Page events on the canvas that end the animation, such as "click". */
  stoppingEvents?: readonly string[];
}

interface Stage {
  canvas: HTMLElement;
  getSectionWithName(name: string): CanvasSection | undefined;
  drawSections(frameCount?: number, elapsedTimeMs?: number): void;
}

/** Draws all sections on each display frame, for the one section that started it. */
export class SectionAnimation {
  /** The section that runs the animation, if one does. */
  sectionName: string | undefined;
  private isContinuing = false;
  private durationMs = 0;
  private lastFrameMs: number | undefined;
  private elapsedTimeMs = 0;
  private frameCount = 0;
  private nextFrame = 0;
  private stoppers = new AbortController();

  constructor(private readonly stage: Stage) {}

  start(sectionName: string, { duration = 0, stoppingEvents = [] }: AnimationOptions): boolean {
    if (this.sectionName !== undefined) return false;
    this.sectionName = sectionName;
    const section = this.stage.getSectionWithName(sectionName);
    if (section) section.isAnimating = true;
    this.isContinuing = true;
    this.durationMs = duration;
    this.reset(sectionName);
    this.stoppers = new AbortController();
    const { signal } = this.stoppers;
    for (const type of stoppingEvents) {
      this.stage.canvas.addEventListener(type, () => this.stop(), { capture: true, signal });
    }
    this.drawFrame(performance.now());
    return true;
  }

  /** The next frame ends it. */
  stop(): void {
    this.isContinuing = false;
  }

  /** Lets the time of the section's animation begin anew. */
  reset(sectionName: string): void {
    if (sectionName !== this.sectionName) return;
    this.lastFrameMs = undefined;
    this.elapsedTimeMs = 0;
    this.frameCount = 0;
  }

  dispose(): void {
    cancelAnimationFrame(this.nextFrame);
    this.stoppers.abort();
  }

  private readonly drawFrame = (timeMs: number): void => {
    // A display frame's time is that of its beginning, which may lie before our first one.
    this.elapsedTimeMs += Math.max(0, timeMs - (this.lastFrameMs ?? timeMs));
    this.lastFrameMs = timeMs;
    if (this.durationMs > 0 && this.elapsedTimeMs >= this.durationMs) this.stop();
    if (!this.isContinuing) {
      this.end();
      return;
    }
    // Ask first: a section that fails to draw must not end the animation half-way, with its mark still set.
    this.nextFrame = requestAnimationFrame(this.drawFrame);
    const { frameCount } = this;
    this.frameCount += 1;
    this.stage.drawSections(frameCount, this.elapsedTimeMs);
  };

  private end(): void {
    this.stoppers.abort();
    const section = this.stage.getSectionWithName(this.sectionName!);
    this.sectionName = undefined;
    if (section) {
      section.isAnimating = false;
      section.onAnimationEnded(this.frameCount, this.elapsedTimeMs);
    }
    this.stage.drawSections();
  }
}
