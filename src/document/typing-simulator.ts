import type { CanvasTileLayer } from './canvas-tile-layer';

const keyMs = 50;
/** What the core calls the Return key. */
const returnKey = 1280;
const sentence =
  'Lorem ipsum dolor sit amet, consectetur adipiscing elit, ' +
  'sed do eiusmod tempor incididunt ut labore et dolore magna aliqua.';
const text = `${sentence} ${sentence}\n`;

/** Types without end, to see how fast the page and the core are. */
export class TypingSimulator {
  private position = 0;
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(private readonly layer: CanvasTileLayer) {}

  start(): void {
    this.stop();
    this.type();
    this.timer = setInterval(() => this.type(), keyMs);
  }

  stop(): void {
    clearInterval(this.timer);
  }

  private type(): void {
    const character = text.charCodeAt(this.position % text.length);
    this.position += 1;
    if (character === '\n'.charCodeAt(0)) this.layer.inputForwarding.postKey('input', 0, returnKey);
    else this.layer.inputForwarding.postKey('input', character, 0);
  }
}
