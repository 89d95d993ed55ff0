/** What the page offers to insert. It is empty when only keys had no place. */
export const offer: { text: string | undefined } = { text: undefined };

/** Stands for the note of the page that shows it. */
export class OfferNote {
  listen(): void {}
  explain(): void {}
  show(text: string): void {
    offer.text = text;
  }
}

/** Stands for what the page shows at the caret. */
export class HeldText {
  listen(): void {}
  show(): void {}
}
