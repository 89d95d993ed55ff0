import type { CanvasSection } from './canvas-section';

/** Sections with operations that others call. Whoever writes one gives its class here. */
export interface KnownSections {
  scroll: CanvasSection & {
    /** Carries out the last scroll request that came while drawing was not allowed. */
    completePendingScroll(): void;
  };
  'comment list': CanvasSection & {
    getIndexOf(id: string): number;
    selectById(id: string): void;
    unselect(): void;
    clearList(): void;
  };
}
