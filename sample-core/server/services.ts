import { readFile } from 'node:fs/promises';
import type { ServerResponse } from 'node:http';
import type { PageVariables } from '../../page/fill-page';
import { sendHtml, sendStatus } from './http';

/** Pages whose address says "services=on" get these, which stand in for services that others would run. */
export const pretendServices: Partial<PageVariables> = {
  documentSigningURL: '/services/signing',
  feedbackUrl: '/services/feedback.html',
  enableWelcomeMessage: true,
  autoShowWelcome: true,
  mivowsdVersion: '1.0',
};

const folder = new URL('../services/', import.meta.url);

export async function sendService(response: ServerResponse, path: string): Promise<void> {
  if (path === 'feedback.html') sendHtml(response, await readFile(new URL(path, folder), 'utf8'));
  else if (path === 'signing/duv/js/sigilore.js')
    response
      .writeHead(200, { 'Content-Type': 'text/javascript; charset=utf-8', 'Cache-Control': 'no-store' })
      .end(await readFile(new URL('sigilore.js', folder)));
  else sendStatus(response, 404, 'There is no such service.');
}
