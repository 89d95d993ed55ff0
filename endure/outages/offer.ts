/** What the page offers to insert. It is empty when only keys had no place. */
export const offer: { text: string | undefined } = { text: undefined };

/** Stands for what the page shows at the caret. */
export class UnsentText {
  listen(): void {}
  explain(): void {}
  warn(): void {}
  showHeld(): void {}
  get offered(): string {
    return offer.text ?? '';
  }
  set offered(text: string) {
    offer.text = text;
  }
}
