/** Names and values without blanks: the core splits every message at blanks. */
export type TraceArguments = Record<string, string>;

/** An event with a duration: finish it, or abort it when it came to nothing. */
export interface Trace {
  finish(): void;
  abort(): void;
}

/** Adds the page's own timings to the performance trace that the core records. While it records none, there are no traces. */
export class TraceEvents {
  isRecording = false;
  private nextId = 0;
  /** Gives each of the events that run at the same time a row of its own in a trace viewer. */
  private nextThread = 1;
  private renderTimer: ReturnType<typeof setTimeout> | undefined;
  private batchEndMs = 0;

  constructor(private readonly send: (message: string) => void) {}

  record(isOn: boolean): void {
    this.isRecording = isOn;
    this.send(`traceeventrecording ${isOn ? 'start' : 'stop'}`);
  }

  async(name: string): Trace | undefined {
    if (!this.isRecording) return undefined;
    const row = `id=${this.nextId++} tid=${this.nextThread++}`;
    this.emit(name, `ph=S ts=${now()} ${row}`);
    return this.trace(
      () => this.emit(name, `ph=F ts=${now()} ${row}`),
      () => (this.nextThread -= 1),
    );
  }

  complete(name: string, args?: TraceArguments): Trace | undefined {
    if (!this.isRecording) return undefined;
    const beginMs = performance.now();
    return this.trace(() => this.emitSpan(name, beginMs, performance.now() - beginMs, args));
  }

  completeFromMessage(text: string): Trace | undefined {
    return this.complete(eventName(text), { message: text });
  }

  /** Call it before a batch of messages and `endBatch` after it: what the browser then takes to render is traced. */
  beginBatch(): void {
    if (!this.isRecording || this.renderTimer !== undefined) return;
    this.renderTimer = setTimeout(() => {
      this.renderTimer = undefined;
      const delayMs = performance.now() - this.batchEndMs;
      if (delayMs >= 2) this.emitSpan('browser-render', this.batchEndMs, delayMs);
    });
  }

  endBatch(): void {
    this.batchEndMs = performance.now();
  }

  private trace(send: () => void, end?: () => void): Trace {
    let isActive = true;
    const stop = (tell?: () => void): void => {
      if (!isActive) return;
      isActive = false;
      end?.();
      tell?.();
    };
    return { finish: () => stop(send), abort: () => stop() };
  }

  private emitSpan(name: string, beginMs: number, durationMs: number, args?: TraceArguments): void {
    this.emit(name, `ph=X ts=${microseconds(beginMs)} dur=${microseconds(durationMs)}`, args);
  }

  private emit(name: string, fields: string, args?: TraceArguments): void {
    this.send(`TRACEEVENT name=${name} ${fields}${args ? ` args=${JSON.stringify(args)}` : ''}`);
  }
}

function eventName(text: string): string {
  const kindEnd = text.indexOf(':');
  return kindEnd > 0 ? text.slice(0, kindEnd) : text.slice(0, 25) || 'blob';
}

function now(): number {
  return microseconds(performance.now());
}

function microseconds(milliseconds: number): number {
  return Math.round(milliseconds * 1000);
}
