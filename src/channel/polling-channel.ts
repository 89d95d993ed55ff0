import { redact } from '../base/redact';
import { readRecords, writeRecord, type IncomingRecord } from './polling-records';
import { ReadyState, SocketStandIn, type OutgoingMessage, type Transport } from './transport';

const minPollMs = 25;
const maxPollMs = 500;
/** For how many polls the server must have had no news before we ask less often. */
const idlePollsToThrottle = 3;
const throttleFactor = 1.15;
const mostRequests = 4;
const longestSilenceMs = 30_000;
/** A network that has not answered for so long is dead. Until then, what is under way when the channel closes may get through. */
const longestAnswerMs = 5000;
/**
 * A dead network leaves connections behind, over which the browser asks first. It takes another one for the next request,
 * and each gets twice the time, for lines that are slow but alive.
 */
const firstSessionMs = 2000;
/** The page opens at most one session in this time, over all its channels. */
const openPauseMs = 250;

const noSession = 'open';

let lastOpenMs = -openPauseMs;
/**
 * The addresses that close sessions which were lost or given up. The server may not know, and would take the user for two people,
 * and what is still on its way for news.
 */
const orphans = new Set<string>();

/**
 * Carries the protocol over plain web requests, where no socket gets through to the server. Each "write" request
 * takes along what we have to say, and its answer brings the core's messages. A closed channel stays closed.
 */
export class PollingChannel extends SocketStandIn implements Transport {
  readyState: number = ReadyState.connecting;

  private sessionId = noSession;
  private queue: BlobPart[] = [];
  private outSerial = 0;
  private inSerial = 0;
  /** Small answers overtake large ones on the way. These wait for what the core had said before. */
  private early: IncomingRecord[][] = [];
  private requestCount = 0;
  /** The requests under way that carry messages. */
  private readonly carriers = new Set<Promise<Answer>>();
  /** How often we ask while no request is under way. */
  private pollMs = minPollMs;
  private pollTimer: ReturnType<typeof setTimeout> | undefined;
  private openTimer: ReturnType<typeof setTimeout> | undefined;
  private lastDataMs = performance.now();
  private lastAnswerMs = performance.now();
  private isUnloading = false;
  private readonly requests = new AbortController();

  constructor(readonly uri: string) {
    super();
    log(`proxy: new socket ${this.id} ${uri}`);
    this.openSession();
  }

  send(message: OutgoingMessage): void {
    const wasEmpty = this.queue.length === 0;
    this.queue.push(...writeRecord(this.outSerial, message));
    this.outSerial += 1;
    if ((this.pollMs > minPollMs || wasEmpty) && this.requestCount < mostRequests) {
      this.pollMs = minPollMs;
      this.pollAfter(minPollMs);
    }
  }

  close(): void {
    log('proxy: close socket');
    const isDead = this.requestCount > 0 && performance.now() - this.lastAnswerMs > longestAnswerMs;
    // Requests that hang would take the connections that the next channel needs.
    if (isDead) this.breakOff();
    else {
      if (this.readyState === ReadyState.open) void this.hangUp();
      this.end();
      setTimeout(() => this.requests.abort(), longestAnswerMs);
    }
    this.onclose?.(new CloseEvent('close'));
  }

  /** A browser sends requests again by itself when their connections break, however late that is. */
  abandon(): void {
    log('proxy: abandon socket');
    this.breakOff();
  }

  /** The next channel closes the session while it opens its own, since the network may be away until then. */
  private breakOff(): void {
    if (this.readyState === ReadyState.open) orphans.add(this.addressOf('close'));
    this.end();
    this.requests.abort();
  }

  /**
   * Requests overtake each other, and the server forgets a closed session: what was typed last has to be there before. When the page goes,
   * nobody can wait for that, and what is already under way has a start.
   */
  private async hangUp(): Promise<void> {
    const mayWait = !this.isUnloading || this.queue.length > 0;
    if (this.queue.length > 0) void this.write();
    if (this.carriers.size > 0 && mayWait) await Promise.all(this.carriers);
    await this.request('close');
  }

  /** The page is going away: the browser then completes the last requests. */
  setUnloading(): void {
    this.isUnloading = true;
  }

  private openSession(patienceMs = firstSessionMs): void {
    const waitMs = Math.ceil(lastOpenMs + openPauseMs - performance.now());
    if (waitMs > 0) {
      log(`Wait to re-try session creation for ${waitMs}ms`);
      this.openTimer = setTimeout(() => this.openSession(patienceMs), waitMs);
      return;
    }
    lastOpenMs = performance.now();
    void this.requestSession(patienceMs);
  }

  private async requestSession(patienceMs: number): Promise<void> {
    const attempt = new AbortController();
    this.openTimer = setTimeout(() => attempt.abort(), patienceMs);
    const signal = AbortSignal.any([this.requests.signal, attempt.signal]);
    for (const address of orphans) void closeOrphan(address, signal);
    const { status, body } = await this.request('open', undefined, signal);
    clearTimeout(this.openTimer);
    if (this.readyState !== ReadyState.connecting) return;
    if (attempt.signal.aborted) {
      this.openSession(2 * patienceMs);
      return;
    }
    const session = new TextDecoder().decode(body);
    if (status !== 200 || !session || session.includes('\n')) {
      this.fail(`Error: failed to fetch session id! error: ${status}`);
      return;
    }
    log(`got session: ${session}`);
    this.sessionId = session;
    this.readyState = ReadyState.open;
    this.onopen?.(new Event('open'));
    this.pollAfter(this.pollMs);
  }

  private pollAfter(delayMs: number): void {
    clearTimeout(this.pollTimer);
    if (this.readyState === ReadyState.open) this.pollTimer = setTimeout(() => this.poll(), delayMs);
  }

  private poll(): void {
    if (this.requestCount < mostRequests) {
      // The answer decides when we ask again; this is for an answer that takes long.
      this.pollAfter(maxPollMs);
      void this.write();
    } else if (this.pollMs < maxPollMs) {
      this.slowDown();
      log(`High latency connection - too much in-flight, throttling to ${this.pollMs} ms.`);
      this.pollAfter(this.pollMs);
    } else if (performance.now() - this.lastDataMs > longestSilenceMs) {
      this.fail('Close connection after no response for 30secs');
    } else {
      log('High latency connection - too much in-flight, pausing.');
      this.pollAfter(this.pollMs);
    }
  }

  private async write(): Promise<void> {
    const records = new Blob(this.queue);
    this.queue = [];
    this.requestCount += 1;
    const request = this.request('write', records);
    if (records.size > 0) {
      this.carriers.add(request);
      void request.then(() => this.carriers.delete(request));
    }
    const { status, body } = await request;
    this.requestCount -= 1;
    this.lastAnswerMs = performance.now();
    if (this.readyState !== ReadyState.open) return;
    if (status !== 200) {
      // What the request carried may be lost, so we can't go on as if nothing had happened.
      this.fail(`proxy: error on incoming response ${status}`);
      return;
    }
    const silenceMs = performance.now() - this.lastDataMs;
    if (body.length > 0) {
      this.pollMs = minPollMs;
      this.lastDataMs = performance.now();
    } else if (silenceMs >= idlePollsToThrottle * this.pollMs) this.slowDown();
    this.pollAfter(this.pollMs);
    this.deliver(body);
  }

  private slowDown(): void {
    this.pollMs = Math.min(Math.floor(this.pollMs * throttleFactor), maxPollMs);
  }

  private deliver(body: Uint8Array<ArrayBuffer>): void {
    const records = [...readRecords(body)];
    const { early } = this;
    if (records.length > 0) early.push(records);
    early.sort(([one], [other]) => one!.serial - other!.serial);
    while (early[0] && early[0][0]!.serial <= this.inSerial + 1)
      for (const record of early.shift()!) this.pass(record);
    if (early.length === 0 || this.requestCount > 0) return;
    // What is still missing when no answer is on its way does not come any more. A browser whose connection breaks asks again
    // without telling, and the server has given that news away. Only a new session brings the page up to date.
    for (const record of early.splice(0).flat()) this.pass(record);
    if (this.readyState === ReadyState.open) this.fail('proxy: an answer was lost');
  }

  private pass({ serial, data }: IncomingRecord): void {
    const expected = this.inSerial + 1;
    if (serial !== expected) log(`Error: serial mismatch ${serial} vs. ${expected}`);
    this.inSerial = serial;
    this.onmessage?.(new MessageEvent('message', { data }));
  }

  private request(command: string, body?: Blob, signal = this.requests.signal): Promise<Answer> {
    return post(this.addressOf(command), { body, signal, keepalive: this.isUnloading });
  }

  private addressOf(command: string): string {
    return `${this.uri}/${this.sessionId}/${command}/${this.outSerial}`;
  }

  private fail(reason: string): void {
    log(reason);
    this.breakOff();
    this.onerror?.(new Event('error'));
    this.onclose?.(new CloseEvent('close'));
  }

  private end(): void {
    this.readyState = ReadyState.closed;
    clearTimeout(this.pollTimer);
    clearTimeout(this.openTimer);
  }
}

interface Answer {
  status: number;
  body: Uint8Array<ArrayBuffer>;
}

/** Without any answer, as from a server that is away, the status is 0. */
async function post(address: string, options: RequestInit): Promise<Answer> {
  try {
    const response = await fetch(address, { method: 'POST', ...options });
    return { status: response.status, body: new Uint8Array(await response.arrayBuffer()) };
  } catch {
    return { status: 0, body: new Uint8Array() };
  }
}

/** Until the server knows. The request may hang on what a dead network has left. */
async function closeOrphan(address: string, signal: AbortSignal): Promise<void> {
  const limit = AbortSignal.timeout(longestAnswerMs);
  const { status } = await post(address, { signal: AbortSignal.any([signal, limit]) });
  if (status !== 0) orphans.delete(address);
  else if (!signal.aborted) setTimeout(() => void closeOrphan(address, signal), longestAnswerMs);
}

function log(text: string): void {
  app.console.debug(redact(text));
}
