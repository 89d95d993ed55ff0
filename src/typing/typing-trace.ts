import { Log } from '../base/message-log';
import type { DocumentMap } from '../map/map';

const types = [
  ...['copy', 'cut', 'select', 'keydown', 'keypress', 'keyup', 'beforeinput', 'textInput', 'textinput'],
  ...['input', 'compositionstart', 'compositionupdate', 'compositionend', 'focus', 'blur'],
];

/** Every keyboard and input method reports typing its own way. While somebody debugs, the log keeps what came. */
export function traceTyping(map: DocumentMap, field: HTMLElement, signal: AbortSignal): void {
  const trace = (event: Event): void => {
    if (Log.isRecording && !map.uiManager.isUIBlocked()) traceStep(map, event.type, describe(event));
  };
  for (const type of types) field.addEventListener(type, trace, { signal, capture: true });
}

/** What is typed into a window of the core may be a password, so the log only hears that something was. */
export function traceStep(map: DocumentMap, step: string, details: object = {}): void {
  if (!Log.isRecording) return;
  Log.log(`${step} ${map.editorHasFocus() ? JSON.stringify(details) : ''}`, 'INPUT');
}

function describe(event: Event): object {
  const names = ['inputType', 'data', 'key', 'isComposing', 'keyCode', 'code', 'which'];
  return Object.fromEntries(names.map((name) => [name, Reflect.get(event, name)]));
}
