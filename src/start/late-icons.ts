import { whenIdle } from '../base/when-idle';
import type { Map } from '../map/map';

/** Who waits for a large document, or has to give its password first, sees the icons after this time, once the page rests. */
const patienceMs = 300;

/**
 * The bars come without their icons, which follow as soon as the document is on screen: the browser opens a small
 * document of its own for each, and the user's would have to wait for them all.
 */
export function showIconsLate(map: Map): void {
  const { classList } = document.documentElement;
  classList.add('waits-with-icons');
  const waiting = new AbortController();
  const show = (): void => {
    waiting.abort();
    clearTimeout(timer);
    classList.remove('waits-with-icons');
  };
  const showWithoutDocument = (): void => void whenIdle(show);
  let timer = setTimeout(showWithoutDocument, patienceMs);
  map.on(
    'docloaded',
    () => {
      // Its tiles are not far now.
      clearTimeout(timer);
      timer = setTimeout(showWithoutDocument, patienceMs);
    },
    waiting.signal,
  );
  map.on(
    'statusindicator',
    ({ statusType }) => {
      // The next frame shows the tiles, and what happens right behind it does not hold it up.
      if (statusType === 'alltilesloaded') requestAnimationFrame(() => setTimeout(show));
    },
    waiting.signal,
  );
}
