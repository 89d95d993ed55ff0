/** The address of one of our own resources. */
export function resourceAddress(path: string): string {
  // The phone app has no server: its resources lie beside the page.
  if (!path || (!host && !serviceRoot)) return path;
  return makeHttpUrl(`/browser/${versionPath}${path.startsWith('/') ? '' : '/'}${path}`);
}

export function imageAddress(name: string): string {
  return resourceAddress(`images/${name}`);
}
