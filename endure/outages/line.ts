/*
 * Joins a page to a session of the sample core within one process, with a delay each way. A line
 * has one way to the core and one to the page, and what its constructor sends already goes along
 * the latter. Delivery hangs on timers and Date.now(), so under a fake clock nothing arrives until
 * a test advances it. Sessions and views can also be had without a line, for a user whose messages
 * go straight to the core.
 */
import { noDisturbances } from '../../sample-core/control-client';
import { kindOf } from '../../sample-core/document-kinds';
import { Request } from '../../sample-core/protocol/request';
import type { DocumentFile } from '../../sample-core/shared/document-file';
import type { DocumentSession } from '../../sample-core/shared/document-session';
import type { View } from '../../sample-core/shared/view';

/** One direction of a line: all takes its time, and stays in order. */
class Way {
  private readonly underWay: { message: string; dueMs: number }[] = [];

  constructor(
    private readonly findDelayMs: () => number,
    private readonly deliver: (message: string) => void,
  ) {}

  send(message: string): void {
    // Never due before the message ahead of it: after one that is due at 150, another sent at 5
    // with a delay of 10 is due at 150, not at 15.
    const dueMs = Math.max(Date.now() + this.findDelayMs(), this.underWay.at(-1)?.dueMs ?? 0);
    // One timer serves all neighbours that are due at the same moment.
    if (dueMs !== this.underWay.at(-1)?.dueMs) setTimeout(() => this.deliverDue(), dueMs - Date.now());
    this.underWay.push({ message, dueMs });
  }

  private deliverDue(): void {
    while (this.underWay[0] && this.underWay[0].dueMs <= Date.now())
      this.deliver(this.underWay.shift()!.message);
  }
}

/** One connection between a page and a document of the sample core, without a server in between. */
export class Line {
  readonly view: View;
  /** What is under way is lost, too, and nobody is told. */
  isSilent = false;
  private readonly toCore: Way;

  constructor(
    private readonly session: DocumentSession,
    findDelayMs: () => number,
    hear: { core: (message: string) => void; page: (message: string) => void },
  ) {
    const toPage = new Way(findDelayMs, (message) => this.isSilent || hear.page(message));
    // Silence is checked on arrival, not on sending. The view is set only further below, but this
    // runs from a timer, when the constructor is done.
    this.toCore = new Way(findDelayMs, (message) => {
      if (this.isSilent) return;
      hear.core(message);
      tell(session, this.view, message);
    });
    this.view = join(session, 0, (message) => toPage.send(message));
    session.tellStatus(this.view, 'status');
    this.view.send(`cursorvisible: ${session.beginsWithCaret}`);
    session.update();
  }

  send(message: string): void {
    this.toCore.send(message);
  }

  close(): void {
    this.isSilent = true;
    void this.session.leave(this.view);
  }
}

/** Nothing of it is saved. */
export function openSession(name: string, content: string, isForgetful = false): DocumentSession {
  const disk = { name, write: async () => {} } as unknown as DocumentFile;
  return kindOf(name)!.open(disk, content, { ...noDisturbances, isForgetful });
}

/** Somebody who looks at no tiles. */
export function join(session: DocumentSession, user: number, hear = (_message: string): void => {}): View {
  const view = session.join({ send: (frame) => hear(String(frame)), drop() {} }, user * 10_000);
  view.visibleArea = { x: -10_000, y: -10_000, width: 0, height: 0 };
  return view;
}

/**
 * Doesn't wait for the answer, so its effect may show only once pending work has run.
 */
export function tell(session: DocumentSession, view: View, message: string): void {
  void session.answer(view, new Request(message), Buffer.alloc(0));
}
