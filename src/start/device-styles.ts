/** Adds the style sheets of this kind of device: ours, then the branding's, which some servers don't have. */
export function addDeviceStyles(): void {
  const sheet = `${deviceFormFactor}.css`;
  addStyleSheet(`device-${sheet}`);
  addStyleSheet(`${brandingFolder()}branding-${sheet}`);
}

/** With a finger, nothing is lit up that is below a pointer. Some devices have both. */
export function followPointerKind(): void {
  const { classList } = document.documentElement;
  document.addEventListener(
    'pointerover',
    ({ pointerType }) => classList.toggle('has-finger', pointerType === 'touch'),
    { capture: true, passive: true },
  );
}

/** The host page may choose the look by an element named "theme". */
function brandingFolder(): string {
  const [element] = document.getElementsByName('theme');
  const theme = element && 'value' in element ? String(element.value) : '';
  return useIntegrationTheme === 'true' && theme.includes('nimbora') ? 'nimbora/' : '';
}

function addStyleSheet(address: string): void {
  const link = document.createElement('link');
  link.rel = 'stylesheet';
  link.href = address;
  document.head.append(link);
}
