/*
 * Turns places on a slide, given in twips, into places in the window, and drags the mouse along
 * them. Each place is worked out just before the mouse goes there, so a view that has moved
 * meanwhile is taken into account.
 */
import type { Page } from '@playwright/test';
import type { Place } from './fingers';

/** From twips of the slide to the window. */
export function locate(page: Page, [x, y]: Place): Promise<Place> {
  // A pixel has 15 twips, so 3000 becomes 200, which `unproject` reads as pixels at zoom 10.
  return page.evaluate(
    ([x, y]) => {
      const map = mivo.Map.THIS!;
      const place = map.latLngToContainerPoint(map.unproject([x, y], 10));
      const corner = map.getContainer().getBoundingClientRect();
      return [corner.x + place.x, corner.y + place.y] as Place;
    },
    [x / 15, y / 15] as const,
  );
}

/** With the mouse, on the slide. */
export async function drag(page: Page, from: Place, ...way: Place[]): Promise<void> {
  await page.mouse.move(...(await locate(page, from)));
  await page.mouse.down();
  for (const place of way) await page.mouse.move(...(await locate(page, place)), { steps: 3 });
  await page.mouse.up();
}
