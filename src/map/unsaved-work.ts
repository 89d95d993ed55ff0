import type { DocumentMap } from './map';

/** Knows whether all that the user did is in the file, and tells the host page. */
export function followUnsavedWork(map: DocumentMap): void {
  let [isModified, hasUnsentWork, isCellOpen] = [false, false, false];
  const tellHost = (Modified: boolean): void => {
    map.hasUnsavedWork = Modified;
    map.fire('postMessage', { msgId: 'Doc_ModifiedStatus', args: { Modified } });
  };
  const isAnythingUnsaved = (): boolean => isModified || hasUnsentWork || isCellOpen;
  const tellNews = (): void => {
    const isUnsaved = isAnythingUnsaved();
    if (isUnsaved !== map.hasUnsavedWork) tellHost(isUnsaved);
  };
  map.on('commandstatechanged', ({ commandName, state }) => {
    if (commandName !== '.vyn:ModifiedStatus') return;
    isModified = state === 'true';
    map.everModified ||= isModified;
    tellHost(isAnythingUnsaved());
  });
  map.on('unsentwork', ({ isThere }) => {
    hasUnsentWork = isThere;
    tellNews();
  });
  // What is written in a cell is in the document only when it is entered.
  map.on('cellwriting', ({ isWriting }) => {
    isCellOpen = isWriting;
    tellNews();
  });
}
