import type { DocumentMap } from '../map/map';

/** The core writes states as "name=state" or, where there is more to say, as JSON. */
export function onStateChanged(map: DocumentMap, payload: string): void {
  if (payload.startsWith('{')) {
    const record = JSON.parse(payload);
    if (record.commandName && record.state) map.fire('commandstatechanged', record);
    return;
  }
  const [, commandName = '', state = ''] = /^(.*?)=(.*)$/s.exec(payload) ?? [];
  map.fire('commandstatechanged', { commandName, state });
}

export function onVynCommandResult(map: DocumentMap, payload: string): void {
  const answer = JSON.parse(payload) as { commandName: string; success?: unknown; result?: unknown };
  const { commandName, result } = answer;
  map.hideBusy();
  map.fire('commandresult', { commandName, success: readFlag(answer.success), result });
  answerScriptCall(map, answer);
}

function readFlag(value: unknown): boolean | undefined {
  if (value === true || value === 'true') return true;
  return value === false || value === 'false' ? false : undefined;
}

/** The host page waits for the result of a script, not for that of a command that happened to end before it. */
function answerScriptCall(map: DocumentMap, answer: { commandName: string }): void {
  const source = map.CallPythonScriptSource;
  if (!source || String(answer.commandName).startsWith('.vyn:')) return;
  const message = { MessageId: 'CallPythonScript-Result', SendTime: Date.now(), Values: answer };
  source.window.postMessage(JSON.stringify(message), source.origin);
  map.CallPythonScriptSource = undefined;
}
