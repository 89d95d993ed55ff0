/** The name that users see: the branding's, or our own. */
export function productName(): string {
  return globalThis.brandProductName || 'MIVO Office';
}
