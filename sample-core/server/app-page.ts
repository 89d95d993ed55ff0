import type { IncomingMessage, ServerResponse } from 'node:http';
import { fillPage, type PageVariables } from '../../page/fill-page';
import type { Core } from '../core';
import { kindOf } from '../document-kinds';
import { sendHtml, sendStatus } from './http';
import { readPageTemplate } from './resources';

const tokenLifeMs = 10 * 60 * 60 * 1000;

/** "/open/Welcome.txt" is an address to keep: the one that it leads to changes with each build. */
export async function redirectToPage(
  { headers }: IncomingMessage,
  response: ServerResponse,
  encodedName: string,
  parameters: URLSearchParams,
): Promise<void> {
  const { version } = await readPageTemplate();
  const document = encodeURIComponent(`http://${headers.host}/documents/${encodedName}`);
  const others = parameters.size > 0 ? `&${parameters}` : '';
  const location = `/browser/${version}/app.html?WOPISrc=${document}${others}`;
  response.writeHead(302, { Location: location, 'Cache-Control': 'no-store' }).end();
}

export async function sendAppPage(
  { headers }: IncomingMessage,
  response: ServerResponse,
  parameters: URLSearchParams,
  { options }: Core,
): Promise<void> {
  const { template, version } = await readPageTemplate();
  const { accessToken } = options;
  const variables: Partial<PageVariables> = {
    versionPath: version,
    ...(accessToken && { accessToken, accessTokenTTL: String(Date.now() + tokenLifeMs) }),
    ...options.pageVariables,
    // An address decides what the page does only where tests need it: it may come from anywhere.
    ...(options.isControlled && JSON.parse(parameters.get('pageVariables') ?? '{}')),
  };
  const uiDefaults = { ...variables.uiDefaults };
  for (const [docType, defaults] of Object.entries(kindOf(parameters.get('WOPISrc') ?? '')?.uiDefaults ?? {}))
    uiDefaults[docType] = { ...defaults, ...uiDefaults[docType] };
  // The polling channel takes the place of a socket and needs an address for plain requests.
  const host = `${variables.socketProxy ? 'http' : 'ws'}://${headers.host}`;
  sendHtml(response, fillPage(template, { variables: { host, ...variables, uiDefaults } }));
}

/** The page reports its errors here while it has no other way. */
export function takeErrorReport(response: ServerResponse, report: Buffer, core: Core): void {
  core.record({ text: report.toString(), receivedAtMs: Date.now(), document: '', viewId: -1 });
  sendStatus(response, 200);
}
