import type { Request } from '../../protocol/request';
import { readNumber } from '../read-number';
import type { View } from '../view';
import { originalOf, writeTree } from './translation';
import { button, type Widget } from './widgets';

/** What the user did with a widget. */
export interface WidgetEvent {
  id: string;
  /** What happened, such as "change" or "click". */
  cmd: string;
  data: string;
  /** The kind of widget. */
  type: string;
}

let lastId = 0;

/** A window that the page builds from our description, and what comes of what the user does in it. */
export abstract class Dialog<Session = unknown, KindOfView extends View = View> {
  readonly id = (lastId += 1);
  abstract readonly title: string;
  /** Where pages show it. */
  protected readonly place: 'dialog' | 'sidebar' | 'autofilter' | 'folibar' = 'dialog';
  /** What the user has entered, by the ids of the widgets. */
  protected readonly values = new Map<string, string>();
  /** What the page has of the widgets that follow the document, by their ids. */
  protected readonly shown = new Map<string, string>();

  constructor(
    protected readonly session: Session,
    protected readonly view: KindOfView,
  ) {}

  /** What is in it, above its buttons. */
  protected abstract describe(): Widget;

  /** The buttons that answer it, by their ids. */
  protected readonly answers: Record<string, string> = { cancel: 'Cancel', ok: 'OK' };
  /** The id of the button that Enter presses. */
  protected readonly defaultButton: string = 'ok';

  /** Only one of each kind is open at a time. */
  open(): void {
    this.findOpenOne()?.close();
    this.view.dialogs.set(this.id, this);
    const ids = Object.keys(this.answers);
    this.send({
      type: 'dialog',
      enabled: true,
      title: this.title,
      vertical: true,
      responses: ids.map((id) => ({ id, response: id === 'ok' ? 1 : 0 })),
      children: [
        this.describe(),
        {
          type: 'buttonbox',
          layoutstyle: 'end',
          children: ids.map((id) =>
            button(id, this.answers[id]!, {
              has_default: id === this.defaultButton,
              ...(id === 'ok' && { type: 'okbutton' }),
            }),
          ),
        },
      ],
    });
  }

  /** The user's open window of the same kind. */
  findOpenOne(): Dialog | undefined {
    return [...this.view.dialogs.values()].find((dialog) => dialog.constructor === this.constructor);
  }

  close(): void {
    this.view.dialogs.delete(this.id);
    this.send({ type: 'dialog', action: 'close' });
  }

  receive(event: WidgetEvent): void {
    const { id, cmd, type } = event;
    if (type === 'dialog' && cmd === 'close') this.view.dialogs.delete(this.id);
    else if (type === 'responsebutton') {
      if (id === 'ok') this.onOk();
      this.close();
    } else if (pressed.has(type)) this.onPress(event);
    else if (type === 'spinfield' && (cmd === 'plus' || cmd === 'minus')) this.countOn(event);
    else {
      const [key, value] = this.readValue(event);
      if (value === undefined) return;
      this.values.set(key, value);
      this.onChange(key);
    }
  }

  /** The id and the new value of a widget; no value for what does not change one. */
  private readValue({ id, cmd, data, type }: WidgetEvent): [id: string, value?: string] {
    if (type === 'radiobutton') {
      const [group = '', ...value] = id.split('-');
      return [group, value.join('-')];
    }
    // Of a list, the place of the entry comes first.
    if (type === 'combobox' && cmd === 'selected') {
      const entries = (findWidget(this.describe(), id)?.entries ?? []) as string[];
      return [id, originalOf(this.view.language, data.slice(data.indexOf(';') + 1), entries)];
    }
    // The same change comes again, as "set" or "value".
    if (type === 'spinfield' && cmd === 'change') return [id];
    const isValue = ['change', 'value', 'set', 'select', 'selected'].includes(cmd);
    return isValue ? [id, data] : [id];
  }

  /** Phones have buttons at their number fields, and leave it to us what these do. */
  private countOn({ id, cmd, data, type }: WidgetEvent): void {
    const field = findWidget(this.describe(), id);
    const { step = 1, min = -Infinity, max = Infinity } = (field ?? {}) as Record<string, number>;
    const next = (readNumber(data) || 0) + (cmd === 'plus' ? step : -step);
    // Tenths don't add up exactly.
    const text = String(Number(Math.min(Math.max(next, min), max).toFixed(6)));
    this.act({ control_id: id, action_type: 'setText', text });
    this.receive({ id, cmd: 'value', data: text, type });
  }

  /** The document has changed, or what is selected in it. */
  onNews(): void {}

  protected onOk(): void {}
  protected onChange(_id: string): void {}
  /** Of a button that does not answer the dialog. */
  protected onPress(_event: WidgetEvent): void {}

  /** Puts a widget in the place of the one with its id. */
  protected replace(control: Widget): void {
    this.send({ type: 'dialog', action: 'update', control });
  }

  /** Puts those in place that look different than before. */
  protected renew(controls: Widget[]): void {
    for (const control of controls) {
      const text = JSON.stringify(control);
      if (this.shown.get(control.id!) === text) continue;
      this.shown.set(control.id!, text);
      this.replace(control);
    }
  }

  /** Does something with a widget that is already there. */
  protected act(data: object): void {
    this.send({ type: 'dialog', action: 'action', data });
  }

  protected textOf(id: string): string {
    return this.values.get(id) ?? '';
  }

  /** Of a check box; undefined when the user has not touched it. */
  protected isOn(id: string): boolean | undefined {
    return this.values.has(id) ? this.values.get(id) === 'true' : undefined;
  }

  /** Undefined unless the user has entered a number. */
  protected numberOf(id: string): number | undefined {
    const number = readNumber(this.textOf(id));
    return Number.isFinite(number) ? number : undefined;
  }

  protected send(tree: Widget): void {
    const { id, place } = this;
    const window = writeTree(this.view.language, { ...tree, id: String(id), jsontype: place });
    this.view.send(`wiredialog: ${window}`);
  }
}

/** Widgets that are there to be pressed. */
const pressed = new Set(['pushbutton', 'menubutton', 'toolbox']);

function findWidget(widget: Widget, id: string): Widget | undefined {
  if (widget.id === id) return widget;
  return widget.children?.map((child) => findWidget(child, id)).find((found) => found);
}

/** Phones have closed a dialog. */
export function forgetDialog({ request, view }: { request: Request; view: View }): void {
  view.dialogs.delete(Number.parseInt(request.rest, 10));
}

/** Reads "dialogevent <window> <record>" and passes it on. */
export function passToDialog(view: View, request: Request): void {
  const start = request.rest.indexOf('{');
  const event = JSON.parse(request.rest.slice(start)) as WidgetEvent;
  view.dialogs.get(Number.parseInt(request.rest, 10))?.receive(event);
}
