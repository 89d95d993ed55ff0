/**
 * iPhones and iPads show their keyboard only for a field that gets the focus right at a touch. iPads call themselves Macs,
 * which have no touch screens.
 */
export function isIOS(): boolean {
  const { platform, maxTouchPoints } = navigator;
  return platform.startsWith('iP') || (platform.startsWith('Mac') && maxTouchPoints > 1);
}
