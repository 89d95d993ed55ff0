import { expect } from 'vitest';
import type { ControlClient } from '../sample-core/control-client';
import type { InputActions, Place, RemotePage } from './remote-page';

/** Names of keys as tests write them, and their characters on the wire. */
const keys: Record<string, string> = {
  Control: '\uE009',
  Shift: '\uE008',
  Alt: '\uE00A',
  Escape: '\uE00C',
  Enter: '\uE007',
  Tab: '\uE004',
  Backspace: '\uE003',
  Delete: '\uE017',
  Home: '\uE011',
  End: '\uE010',
  PageUp: '\uE00E',
  PageDown: '\uE00F',
  ArrowLeft: '\uE012',
  ArrowUp: '\uE013',
  ArrowRight: '\uE014',
  ArrowDown: '\uE015',
  F5: '\uE035',
  F10: '\uE03A',
};

/** Somebody at a desktop computer, with a mouse and a keyboard. */
export class User {
  constructor(
    readonly page: RemotePage,
    readonly core: ControlClient,
  ) {}

  /** Opens a document and waits until one can work on it. */
  async open(documentName: string, parameters = ''): Promise<void> {
    await this.page.goTo(`${this.core.address}open/${encodeURIComponent(documentName)}${parameters}`);
    await this.waitFor(() => {
      const map = globalThis.mivo?.Map.THIS;
      return Boolean(map?.initComplete && map.docLoaded && map.connection.active);
    });
  }

  /** Runs a function in the page. It knows nothing but what it is given. */
  async evaluate<Parameters extends unknown[], Value>(
    run: (...parameters: Parameters) => Value,
    ...parameters: Parameters
  ): Promise<Awaited<Value>> {
    const values = parameters.map((value) => JSON.stringify(value)).join(', ');
    return (await this.page.evaluate(`(${run.toString()})(${values})`)) as Awaited<Value>;
  }

  async waitFor<Parameters extends unknown[]>(
    isSo: (...parameters: Parameters) => unknown,
    ...parameters: Parameters
  ): Promise<void> {
    await expect.poll(() => this.evaluate(isSo, ...parameters).then(Boolean), patience).toBe(true);
  }

  /** Types into whatever has the focus. */
  async type(text: string): Promise<void> {
    await this.useKeys([...text].flatMap((value) => [down(value), up(value)]));
  }

  /** A key or a combination, such as "Control+s". */
  async press(combination: string): Promise<void> {
    const pressed = combination.split('+').map((name) => keys[name] ?? name);
    await this.useKeys([...pressed.map(down), ...pressed.toReversed().map(up)]);
  }

  /** Clicks on what is on screen and has this text, title, name or "#id", as soon as it is there. */
  async click(name: string): Promise<void> {
    await this.clickAt(await this.findPlace(name));
  }

  async clickAt({ x, y }: Place, button = 0): Promise<void> {
    await this.usePointer([
      { type: 'pointerMove', x: Math.round(x), y: Math.round(y) },
      { type: 'pointerDown', button },
      { type: 'pointerUp', button },
    ]);
  }

  /** Turns the wheel over a place while Ctrl is held. */
  async zoomAt(place: Place, deltaY: number): Promise<void> {
    await this.useKeys([down(keys.Control!)]);
    await this.page.turnWheel(place, deltaY, true);
    await this.useKeys([up(keys.Control!)]);
  }

  /** Waits until something on screen has this text, title or name. */
  async sees(name: string): Promise<void> {
    await this.findPlace(name);
  }

  async seesNo(name: string): Promise<void> {
    await expect.poll(() => this.evaluate(findOnScreen, name), patience).toBeNull();
  }

  private async findPlace(name: string): Promise<Place> {
    let place: Place | null = null;
    await expect
      .poll(async () => (place = await this.evaluate(findOnScreen, name)), { ...patience, message: name })
      .not.toBeNull();
    return place!;
  }

  private async useKeys(actions: object[]): Promise<void> {
    if (actions.length) await this.page.act([{ type: 'key', id: 'keyboard', actions }]);
  }

  private async usePointer(actions: object[]): Promise<void> {
    const mouse: InputActions = { type: 'pointer', id: 'mouse', actions };
    await this.page.act([mouse]);
  }
}

const patience = { timeout: 15_000, interval: 50 };

const down = (value: string): object => ({ type: 'keyDown', value });
const up = (value: string): object => ({ type: 'keyUp', value });

/** Runs in the page. Returns the middle of the innermost element that is called so and can be clicked. */
function findOnScreen(name: string): Place | null {
  const isCalledSo = (element: Element): boolean =>
    `#${element.id}` === name ||
    element.getAttribute('aria-label') === name ||
    element.getAttribute('title') === name ||
    [...element.childNodes].some((node) => node instanceof Text && node.data.trim() === name);
  for (const element of [...document.querySelectorAll('body *')].toReversed()) {
    if (!isCalledSo(element) || !element.checkVisibility({ visibilityProperty: true })) continue;
    const { left, top, width, height } = element.getBoundingClientRect();
    const place = { x: left + width / 2, y: top + height / 2 };
    const hit = document.elementFromPoint(place.x, place.y);
    if (hit && (element.contains(hit) || hit.contains(element))) return place;
  }
  return null;
}
