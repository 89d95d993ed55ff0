import type { IncomingMessage, ServerResponse } from 'node:http';
import { fillPage, type PageVariables } from '../../page/fill-page';
import type { Core } from '../core';
import { kindOf } from '../document-kinds';
import { sendHtml, sendStatus } from './http';
import { readPageTemplate } from './resources';

const tokenLifeMs = 10 * 60 * 60 * 1000;

/**
 * "/open/Welcome.txt" is an address to keep: the one that it leads to changes with each build. `folder` is where the
 * document seems to lie.
 */
export async function redirectToPage(
  { headers }: IncomingMessage,
  response: ServerResponse,
  folder: string,
  encodedName: string,
  parameters: URLSearchParams,
): Promise<void> {
  const { version } = await readPageTemplate();
  const document = encodeURIComponent(`http://${headers.host}/${folder}/${encodedName}`);
  const others = parameters.size > 0 ? `&${parameters}` : '';
  const location = `/browser/${version}/app.html?WOPISrc=${document}${others}`;
  response.writeHead(302, { Location: location, 'Cache-Control': 'no-store' }).end();
}

/** Whatever this computer serves. */
const frameAncestors = 'localhost:* 127.0.0.1:*';

/** What the page may load, and who may show it in a frame: `docs/integration.md` tells why. */
const policy = [
  "default-src 'self'",
  `img-src 'self' data: blob: ${frameAncestors}`,
  // The socket, and the clipboards of other servers.
  `connect-src 'self' ws://localhost:* ws://127.0.0.1:* ${frameAncestors}`,
  "frame-src 'self' blob:",
  "worker-src 'self' blob:",
  "object-src 'none'",
  "base-uri 'none'",
  "form-action 'self'",
  // Also files that one has opened on this computer.
  `frame-ancestors 'self' file: ${frameAncestors}`,
].join('; ');

/** Pages whose address says "services=on" get these, which stand in for services that others would run. */
const pretendServices: Partial<PageVariables> = {
  documentSigningURL: '/services/signing',
  feedbackUrl: '/services/feedback.html',
  enableWelcomeMessage: true,
  autoShowWelcome: true,
  mivowsdVersion: '1.0',
};

/**
 * Host pages post their token in a form, so that it is in no address. A page that loads anew after an upgrade still asks at the
 * old version, whose scripts the browser has kept, and is led to the current one.
 */
export async function sendAppPage(
  { url = '', headers }: IncomingMessage,
  response: ServerResponse,
  parameters: URLSearchParams,
  { options }: Core,
  form?: FormData,
): Promise<void> {
  const { template, version } = await readPageTemplate();
  const current = url.replace(/(?<=^\/browser\/)[^/]+/, version);
  if (url !== current) {
    // A form keeps its fields.
    response.writeHead(307, { Location: current, 'Cache-Control': 'no-store' }).end();
    return;
  }
  const accessToken = textOf(form, 'access_token') || options.accessToken;
  const accessTokenTTL = textOf(form, 'access_token_ttl') || String(Date.now() + tokenLifeMs);
  const variables: Partial<PageVariables> = {
    versionPath: version,
    frameAncestors,
    ...(accessToken && { accessToken, accessTokenTTL }),
    ...(parameters.get('services') === 'on' && pretendServices),
    ...options.pageVariables,
    // An address decides what the page does only where tests need it: it may come from anywhere.
    ...(options.isControlled && JSON.parse(parameters.get('pageVariables') ?? '{}')),
  };
  const uiDefaults = { ...variables.uiDefaults };
  for (const [docType, defaults] of Object.entries(kindOf(parameters.get('WOPISrc') ?? '')?.uiDefaults ?? {}))
    uiDefaults[docType] = { ...defaults, ...uiDefaults[docType] };
  // The polling channel takes the place of a socket and needs an address for plain requests.
  const host = `${variables.socketProxy ? 'http' : 'ws'}://${headers.host}`;
  response.setHeader('Content-Security-Policy', policy);
  sendHtml(response, fillPage(template, { variables: { host, ...variables, uiDefaults } }));
}

function textOf(form: FormData | undefined, name: string): string {
  const value = form?.get(name);
  return typeof value === 'string' ? value : '';
}

/** The page reports its errors here while it has no other way. */
export function takeErrorReport(response: ServerResponse, report: Buffer, core: Core): void {
  core.record({ text: report.toString(), receivedAtMs: Date.now(), document: '', viewId: -1 });
  sendStatus(response, 200);
}
