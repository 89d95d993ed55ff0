import type { DocumentMap } from '../map/map';

/** What `selectPart` does with a slide, in the numbers of the core. */
export const Selecting = { remove: 0, add: 1, toggle: 2 } as const;

type How = (typeof Selecting)[keyof typeof Selecting];

declare module '../map/map' {
  interface DocumentMap {
    /**
     * Makes a slide one of those that are selected, or takes it out. The one that is shown stays. With `external`, the
     * core knows.
     */
    selectPart(part: number, how: How, external?: boolean): void;
    /** Takes all slides out of the selection. */
    deselectAll(): void;
  }
}

/** Put on the map by the start-up. */
export const partSelectionFeatures = {
  selectPart(this: DocumentMap, part: number, how: How, external = false): void {
    const layer = this.docLayer;
    const wasSelected = layer?.slides?.selectedSlides.includes(part) ?? false;
    if (!external) app.socket?.sendMessage(`selectclientpart part=${part} how=${how}`);
    layer?.slides?.markSlide(part, how === Selecting.toggle ? !wasSelected : how === Selecting.add);
  },

  deselectAll(this: DocumentMap): void {
    for (const part of [...(this.docLayer?.slides?.selectedSlides ?? [])])
      this.selectPart(part, Selecting.remove);
  },
};
