import type { CanvasSection } from './canvas-section';
import type { Header } from '../sheet/headers/header';
import type { ScrollSection } from './scroll-section';

/** Sections with operations that others call. Whoever writes one gives its class here. */
export interface KnownSections {
  scroll: ScrollSection;
  'row header': Header;
  'column header': Header;
  'comment list': CanvasSection & {
    sectionProperties: {
      selectedComment?: { isEdit?: boolean };
      commentList?: unknown[];
      /** Comments that are done with show, too. */
      showResolved?: boolean;
    };
    getIndexOf(id: string): number;
    selectById(id: string): void;
    unselect(): void;
    clearList(): void;
    hideAllComments?(): void;
    /** Takes what the core tells of a comment or a tracked change. */
    onACKComment?(answer: object): void;
    importComments?(comments: object[]): void;
    importChanges?(changes: object[]): void;
    /** Returns the new comment, for `modify`, which opens it. */
    add?(comment: object): object;
    modify?(comment: object): void;
  };
}
