import type { Map as DocumentMap } from '../../map/map';

/** What the host said of the user, such as whether they are a guest. */
export function ownExtraInfo({ viewInfo: views, _docLayer: layer }: DocumentMap): Record<string, unknown> {
  return views[layer?._viewId ?? -1]?.userextrainfo ?? {};
}

export const laterMs = 5 * 24 * 60 * 60 * 1000;

/** Whether the user was last asked long enough ago. */
export function isLongAgo(key: string): boolean {
  const asked = Number.parseInt(localStorage.getItem(key) ?? '', 10);
  return Number.isNaN(asked) || Date.now() > asked + laterMs;
}
