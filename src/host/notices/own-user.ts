import type { DocumentMap } from '../../map/map';

/** What the host said of the user, such as whether they are a guest. */
export function ownExtraInfo({ viewInfo: views, docLayer: layer }: DocumentMap): Record<string, unknown> {
  return views[layer?.viewId ?? -1]?.userextrainfo ?? {};
}
