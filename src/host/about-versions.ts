import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';

/** Keeps what the about dialog says of server and core up to date. */
export function followVersions(map: DocumentMap): void {
  map.on('serverversion', showServerVersion);
  map.on('coreversion', showCoreVersion);
  map.on('operatingsystem', ({ name }) => fill('os-info', name));
}

/** Fills the about dialog's lines. A page without that dialog, or without one of its lines, shows nothing. */
function fill(id: string, ...content: (string | Node)[]): void {
  document.getElementById(id)?.replaceChildren(...content);
}

function createLink(text: string, address: string): HTMLAnchorElement {
  const link = document.createElement('a');
  link.textContent = text;
  link.href = address;
  link.target = '_blank';
  link.rel = 'noopener';
  return link;
}

/** A build made outside the source's history has no hash, or one of zeros. */
function isRevision(hash: string): boolean {
  return /^[\da-f]+$/i.test(hash) && !/^0+$/.test(hash);
}

const serverRevisionAddress = 'https://mivo-office.example/source/';
const coreRevisionAddress = 'https://qokit.example/source/';

function showServerVersion({ Id, Version, Hash }: MapEvents['serverversion']): void {
  fill('mivowsd-version-label', _('MIVOWSD version:'));
  const revision = isRevision(Hash)
    ? [' git hash:\u00a0', createLink(Hash, serverRevisionAddress + Hash)]
    : [];
  fill('mivowsd-version', Version, ...revision);
  if (ThisIsAMobileApp) return;
  fill('served-by-label', _('Served by:'));
  fill('mivowsd-id', createLink(Id, makeHttpUrl('/hosting/discovery')));
}

function showCoreVersion({ product, buildId }: MapEvents['coreversion']): void {
  const hash = buildId.slice(0, 7);
  fill('qokit-version-label', _('QOKit version:'));
  const revision = isRevision(hash) ? createLink(hash, coreRevisionAddress + hash) : hash;
  fill('qokit-version', `${product} git hash:\u00a0`, revision);
}
