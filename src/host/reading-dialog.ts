import { type Dialog, openDialog } from '../kit/dialog';
import type { DocumentMap } from '../map/map';

/** For what one reads beside the work: the help, and what tells about the program. */
export function openReadingDialog(
  map: DocumentMap,
  content: HTMLElement,
  contentClass: string,
  onClose: () => void,
): Dialog {
  const dialog = openDialog({
    content,
    contentClass,
    widthPixels: widthOf(window.innerWidth),
    hasCloseButton: true,
    isBesideWork: true,
    onClose: () => {
      onClose();
      map.focus(map.canAcceptKeyboardInput());
    },
  });
  dialog.element.ariaLabel = content.querySelector('h1')?.textContent ?? null;
  // Screen readers then read it line by line, and not all of it in one breath as its name.
  content.role = 'document';
  content.tabIndex = -1;
  // A menu that led here gives the keyboard to the document first.
  setTimeout(() => content.focus({ preventScroll: true }));
  return dialog;
}

/** In pixels, as the width of the window. */
export function widthOf(windowWidth: number): number {
  if (windowWidth < 768) return windowWidth - 30;
  return windowWidth > 1920 ? 960 : windowWidth / 5 + 590;
}
