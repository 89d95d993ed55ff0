import type { SearchResult } from './search-results';

/** On a line that loses an answer, the next search must not wait for it for ever. */
const longestAnswerMs = 2000;

interface Request {
  isSent: boolean;
  /** The user has left the search meanwhile, and its answer says nothing any more. */
  isOutdated: boolean;
  /** Those who wait for the answer. */
  onAnswer: (() => void)[];
  /** The place that the answer told, even when the user has left the search meanwhile. */
  found?: SearchResult;
}

/**
 * Searches that the core has yet to answer. One for a text that grows while it is typed starts where the text so far was
 * found, so it waits for that answer; and what the user does next waits for the search.
 */
export class SearchRequests {
  /** In the order in which they are sent and answered. */
  private readonly pending: Request[] = [];

  get isAnyPending(): boolean {
    return this.pending.length > 0;
  }

  /** Of the answer that has just come. */
  get isAnswerOutdated(): boolean {
    return this.pending[0]?.isOutdated ?? false;
  }

  /** `send` is given the place where the text so far was found. */
  add(send: (found?: SearchResult) => void, isGrowing: boolean): void {
    // The user has typed on, so nobody needs the place of the shorter text.
    if (isGrowing && this.pending.at(-1)?.isSent === false) this.pending.pop();
    const before = this.pending.at(-1);
    const request: Request = { isSent: false, isOutdated: false, onAnswer: [] };
    this.pending.push(request);
    const { turns } = app.socket ?? {};
    if (!isGrowing || !before || !turns) {
      request.isSent = true;
      send();
      return;
    }
    const prepare = async (): Promise<(() => void) | undefined> => {
      await this.answerOf(before);
      if (!this.pending.includes(request)) return undefined;
      this.forgetBefore(request);
      request.isSent = true;
      return () => send(before.found);
    };
    void turns.take(prepare, { isEdit: false });
  }

  /** The core has answered the oldest one. */
  finish(found?: SearchResult): void {
    const request = this.pending.shift();
    if (!request) return;
    request.found = found;
    for (const goOn of request.onAnswer) goOn();
  }

  outdate(): void {
    for (const request of this.pending) request.isOutdated = true;
  }

  async untilAnswered(): Promise<void> {
    const last = this.pending.findLast(({ isSent }) => isSent);
    if (last) await this.answerOf(last);
  }

  /** While the document is away, nobody searches. */
  giveUp(): void {
    while (this.isAnyPending) this.finish();
  }

  private async answerOf(request: Request): Promise<void> {
    if (!this.pending.includes(request)) return;
    await new Promise<void>((resolve) => {
      request.onAnswer.push(resolve);
      setTimeout(resolve, longestAnswerMs);
    });
  }

  private forgetBefore(request: Request): void {
    while (this.pending[0] !== request) this.finish();
  }
}
