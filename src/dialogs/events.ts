import type { WidgetCallback } from '../channel/incoming-message';
import type { WidgetBuilder } from './builder';

/** What the page knows of the core's dialogs, whoever shows them. */
export const dialogState: {
  /** The user has answered one since the page opened. */
  firstDialogHandled: boolean;
  /** The window that a phone shows in its panel. */
  mobileDialogId: number | string | undefined;
} = { firstDialogHandled: false, mobileDialogId: undefined };

/** Tells the core what the user does, unless the owner of the widgets has a callback of its own. */
export function createCoreCallback(builder: WidgetBuilder): WidgetCallback {
  return (objectType, eventType, object, data) => {
    const { map } = builder;
    if (map.uiManager.isUIBlocked()) return;
    if (objectType === 'toolbutton' && eventType === 'click' && isCommand(data)) {
      map.sendVynCommand(data.replaceAll(' ', '%20'));
      return;
    }
    if (!object) return;
    // The core may ask before it loads a document. Who doesn't answer doesn't want the document.
    const isEarly = !map.docLoadedOnce && !dialogState.firstDialogHandled;
    if (isEarly && isCancel(objectType, eventType, object.id, data)) map.leave();
    const windowId = builder.windowId ?? dialogState.mobileDialogId ?? -1;
    app.socket?.sendMessage(dialogEvent(windowId, { objectType, eventType, id: object.id, data }));
    dialogState.firstDialogHandled = true;
  };
}

interface WidgetEvent {
  objectType: string;
  eventType: string;
  id: string | undefined;
  data: unknown;
}

/** The core reads this text by its exact blanks. */
export function dialogEvent(
  windowId: number | string,
  { objectType, eventType, id, data }: WidgetEvent,
): string {
  const [idText, command, dataText, type] = [id, eventType, textOf(data), objectType].map((value) =>
    JSON.stringify(String(value)),
  );
  return `dialogevent ${windowId} {"id":${idText}, "cmd": ${command}, "data": ${dataText}, "type": ${type}}`;
}

function textOf(data: unknown): string {
  return typeof data === 'object' ? encodeURIComponent(JSON.stringify(data)) : String(data);
}

function isCommand(data: unknown): data is string {
  return typeof data === 'string' && data.includes('.vyn:');
}

function isCancel(objectType: string, eventType: string, id: string | undefined, data: unknown): boolean {
  const isNegative = objectType === 'responsebutton' && ['0', '7'].includes(String(data));
  return id === 'cancel' || eventType === 'close' || isNegative;
}

/** OK, Cancel, Yes, No and Close. */
const closingResponses = new Set(['0', '1', '2', '3', '7']);

/** A click on the button answers its dialog, whatever else it was built to do. */
export function setupStandardButtonHandler(
  button: HTMLElement,
  response: number | string,
  builder: WidgetBuilder,
): void {
  button.addEventListener(
    'click',
    (event) => {
      event.stopImmediatePropagation();
      if (closingResponses.has(String(response))) builder.host?.onAnswer?.(builder);
      builder.callback('responsebutton', 'click', { id: button.id }, response);
    },
    { capture: true },
  );
}

/** What happens on a click on widgets of our own trees. */
export interface ClickHandler {
  event: string;
  handler?(object: { id: string }): void;
}

export function addClickHandlers(element: HTMLElement, handlers: ClickHandler[] = []): void {
  const { id } = element;
  for (const { event, handler } of handlers)
    if (event === 'click' && handler) element.addEventListener('click', () => handler({ id }));
}
