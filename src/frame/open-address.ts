/** Opens an address from outside in a window that can't reach into ours. Other kinds of addresses do nothing. */
export function openAddress(address: string, protocols: readonly string[]): void {
  if (isAddressOf(address, protocols)) window.open(address, '_blank', 'noopener');
}

export function isAddressOf(address: string, protocols: readonly string[]): boolean {
  return protocols.includes(URL.parse(address)?.protocol ?? '');
}
