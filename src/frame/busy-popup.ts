import type { WidgetNode } from '../map/events';
import type { DocumentMap } from '../map/map';
import { showTree } from './show-tree';

const patienceMs = 700;

/** Says what keeps the user waiting. Whatever is over sooner than `patienceMs` shows nothing. */
export function listenForBusyStates(map: DocumentMap): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isShown = false;
  const hide = (): void => {
    clearTimeout(timer);
    if (isShown) showTree({ ...root, action: 'fadeout' });
    isShown = false;
  };
  map.on('hidebusy', hide);
  map.on('showbusy', ({ label }) => {
    clearTimeout(timer);
    // A notice of its own says what one waits for, and leaves free what one writes.
    if (map.isAway) return;
    const show = (): void => {
      isShown = true;
      // The core knows nothing of this popup, so nobody needs to hear what the user does in it.
      showTree({ ...root, children: [content(label)] }, () => {});
    };
    // A notice that is shown already changes at once.
    if (isShown) show();
    else timer = setTimeout(show, patienceMs);
  });
}

const root: WidgetNode = { id: 'busypopup', jsontype: 'dialog', type: 'modalpopup' };

function content(label: string | undefined): WidgetNode {
  return {
    id: 'busycontainer',
    type: 'container',
    vertical: true,
    children: [
      { id: 'busyspinner', type: 'spinnerimg' },
      { id: 'busylabel', type: 'fixedtext', text: label },
    ],
  };
}
