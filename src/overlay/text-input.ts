export class TextInput {
  /** Takes the document's text cursor out of sight. */
  declare hideCursor: () => void;
}
