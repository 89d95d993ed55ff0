/** Browsers refuse local storage in some private windows and frames, and by a setting; even to read it throws. */
export function canStoreLocally(): boolean {
  const key = 'localstorage_test';
  try {
    localStorage.setItem(key, key);
    localStorage.removeItem(key);
    return true;
  } catch {
    return false;
  }
}
