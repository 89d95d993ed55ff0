/** Statistics of how long something took. */
export class TimeRecord {
  private count = 0;
  private sumMs = 0;
  private bestMs = Infinity;
  private worstMs = 0;

  /** Returns all that is known so far, as a text. */
  add(durationMs: number): string {
    this.count += 1;
    this.sumMs += durationMs;
    this.bestMs = Math.min(this.bestMs, durationMs);
    this.worstMs = Math.max(this.worstMs, durationMs);
    const average = Math.round(this.sumMs / this.count);
    return `best: ${this.bestMs} ms, avg: ${average} ms, worst: ${this.worstMs} ms, last: ${durationMs} ms`;
  }
}
