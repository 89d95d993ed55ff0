import { type Habits, ownHabits } from './habits';

/** A message that the sample core received from a page. */
export interface ReceivedMessage {
  text: string;
  /** Milliseconds since 1970. */
  receivedAtMs: number;
  document: string;
  viewId: number;
}

/** What the core tells about itself in "mivoserver". */
export interface ServerIdentity {
  Id: string;
  Version: string;
  Hash: string;
  Protocol: string;
}

/** What a test can let go wrong, or just be done in another way. */
export interface Disturbances extends Habits {
  /** New connections are turned away. */
  isRefusing: boolean;
  /** Pages that come back do not find their place again, as with a core that knows nobody. */
  isForgetful: boolean;
  /** Saving ends with a failure, and the file stays as it was. */
  isSavingBroken: boolean;
  /** Each frame with an image waits so long. */
  imageDelayMs: number;
  /** All that the core says arrives so much later, as over a long way. */
  answerDelayMs: number;
}

export const noDisturbances: Readonly<Disturbances> = {
  ...ownHabits,
  isRefusing: false,
  isForgetful: false,
  isSavingBroken: false,
  imageDelayMs: 0,
  answerDelayMs: 0,
};

/**
 * Steers a sample core that was started with `isControlled`. Such a core also takes page variables from the address:
 * "/open/Welcome.txt?pageVariables={...}".
 */
export class ControlClient {
  constructor(readonly address: string) {}

  /** All messages from pages, oldest first. */
  async received(beginning = ''): Promise<ReceivedMessage[]> {
    const response = await this.ask('received');
    const messages = (await response.json()) as ReceivedMessage[];
    return messages.filter((message) => message.text.startsWith(beginning));
  }

  async forgetReceived(): Promise<void> {
    await this.ask('forget');
  }

  /** Sends all pages a text frame, or a byte frame when `image` is given: the text, a line feed and the bytes. */
  async push(text: string, image?: Uint8Array): Promise<void> {
    const imageBase64 = image && Buffer.from(image).toString('base64');
    await this.ask('push', { text, imageBase64 });
  }

  /** Cuts all connections, or that of one view, without a closing handshake, as a broken network does. */
  async dropConnections(viewId?: number): Promise<void> {
    await this.ask('drop', { viewId });
  }

  /** Cuts all connections, saves, and forgets the documents: whoever opens one has the file read anew. */
  async closeDocuments(): Promise<void> {
    await this.ask('close');
  }

  async disturb(changes: Partial<Disturbances>): Promise<void> {
    await this.ask('disturb', changes);
  }

  /** From the next connection on, the core says that it is another one. */
  async changeIdentity(changes: Partial<ServerIdentity>): Promise<void> {
    await this.ask('identity', changes);
  }

  private async ask(action: string, body: unknown = {}): Promise<Response> {
    const response = await fetch(new URL(`/control/${action}`, this.address), {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
    });
    if (!response.ok)
      throw new Error(`The core refused "${action}": ${response.status} ${await response.text()}`);
    return response;
  }
}
