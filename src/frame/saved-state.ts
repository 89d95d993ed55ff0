// What the user chose for the interface, kept in the browser for each kind of document.

/**
 * What was chosen, else what the server has set for its users, else the default. The server's value is handed on as it
 * is, whatever its type.
 */
export function readSetting(docType: string, name: string, byDefault?: boolean): unknown {
  const saved = isLocalStorageAllowed ? localStorage.getItem(storageKeyOf(docType, name)) : null;
  if (saved === 'true' || saved === 'false') return saved === 'true';
  return globalThis.uiDefaults?.[docType]?.[name] ?? byDefault;
}

export function saveSetting(docType: string, name: string, isOn: boolean): void {
  if (!isLocalStorageAllowed) return;
  try {
    localStorage.setItem(storageKeyOf(docType, name), String(isOn));
  } catch {
    // The storage is full. That must not keep the interface from changing.
  }
}

function storageKeyOf(docType: string, name: string): string {
  return `UIDefaults_${docType}_${name}`;
}

export type ModeName = 'classic' | 'folibar';

/** One mode serves all kinds of documents, and is needed before the kind is known. */
export const anyDocument = 'null';

/** Which bars there are. What the user chose last holds over what the page's address asks for. */
export function chosenMode(): ModeName {
  const isClassic = readSetting(anyDocument, 'CompactMode');
  const wantsFolibar = isClassic === undefined ? userInterfaceMode === 'folibar' : isClassic === false;
  return wantsFolibar ? 'folibar' : 'classic';
}
