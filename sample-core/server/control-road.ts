import type { IncomingMessage, ServerResponse } from 'node:http';
import type { Core } from '../core';
import { readBody, sendStatus } from './http';

/** The other end of `ControlClient`. */
export async function answerControl(
  request: IncomingMessage,
  response: ServerResponse,
  action: string,
  core: Core,
): Promise<void> {
  const body = JSON.parse((await readBody(request)).toString());
  if (action === 'forget') core.received.length = 0;
  else if (action === 'disturb') Object.assign(core.disturbances, body);
  else if (action === 'identity') Object.assign(core.identity, body);
  else if (action === 'drop') {
    for (const { connection, view } of core.clients)
      if (body.viewId === undefined || view?.id === body.viewId) connection.drop();
  } else if (action === 'close') await core.close();
  else if (action === 'push') for (const { connection } of core.clients) connection.send(frameOf(body));
  else if (action !== 'received') {
    sendStatus(response, 404, 'There is no such action.');
    return;
  }
  response.writeHead(200, { 'Content-Type': 'application/json' });
  response.end(JSON.stringify(action === 'received' ? core.received : null));
}

function frameOf({ text, imageBase64 }: { text: string; imageBase64?: string }): string | Buffer {
  if (imageBase64 === undefined) return text;
  return Buffer.concat([Buffer.from(`${text}\n`), Buffer.from(imageBase64, 'base64')]);
}
