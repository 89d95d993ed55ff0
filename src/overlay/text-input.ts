import type { Map } from '../map/map';

/** The hidden field that takes the document's typing. */
export class TextInput {
  declare onAdd: (map: Map) => void;
  declare onRemove: (map: Map) => void;
  /** On phones the keyboard shows only when `acceptInput` is true. */
  declare focus: (acceptInput?: boolean) => void;
  declare activeElement: () => HTMLTextAreaElement;
  /** Takes the document's text cursor out of sight. */
  declare hideCursor: () => void;
}
