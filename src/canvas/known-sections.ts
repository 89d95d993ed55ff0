import type { Header } from '../sheet/headers/header';
import type { ScrollSection } from './scroll-section';

/** Sections with operations that others call. Whoever writes one gives its class here. */
export interface KnownSections {
  scroll: ScrollSection;
  'row header': Header;
  'column header': Header;
}
