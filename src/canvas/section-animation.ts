import type { CanvasSection } from './canvas-section';

interface Stage {
  getSectionWithName(name: string): CanvasSection | undefined;
  drawSections(elapsedMs?: number): void;
}

/** Draws all sections on each display frame, for the one section that started it. */
export class SectionAnimation {
  /** The section that runs the animation, if one does. */
  sectionName: string | undefined;
  private isContinuing = false;
  private durationMs = 0;
  private lastFrameMs: number | undefined;
  private elapsedMs = 0;
  private nextFrame = 0;

  constructor(private readonly stage: Stage) {}

  start(sectionName: string, durationMs: number): boolean {
    if (this.sectionName !== undefined) return false;
    this.sectionName = sectionName;
    const section = this.stage.getSectionWithName(sectionName);
    if (section) section.isAnimating = true;
    this.isContinuing = true;
    this.durationMs = durationMs;
    this.reset(sectionName);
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
    this.elapsedMs = 0;
  }

  dispose(): void {
    cancelAnimationFrame(this.nextFrame);
  }

  private readonly drawFrame = (timeMs: number): void => {
    // A display frame's time is that of its beginning, which may lie before our first one.
    this.elapsedMs += Math.max(0, timeMs - (this.lastFrameMs ?? timeMs));
    this.lastFrameMs = timeMs;
    if (this.elapsedMs >= this.durationMs) this.stop();
    if (!this.isContinuing) {
      this.end();
      return;
    }
    // Ask first: a section that fails to draw must not end the animation half-way, with its mark still set.
    this.nextFrame = requestAnimationFrame(this.drawFrame);
    this.stage.drawSections(this.elapsedMs);
  };

  private end(): void {
    const section = this.stage.getSectionWithName(this.sectionName!);
    this.sectionName = undefined;
    if (section) {
      section.isAnimating = false;
      section.onAnimationEnded();
    }
    this.stage.drawSections();
  }
}
