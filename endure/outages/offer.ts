/** What the page offers to insert. It is empty when only keys had no place. */
export const offer = {
  text: undefined as string | undefined,
  /** The page warns that part of it may already be in the document. */
  mayBeThere: false,
};

/** Stands for the note of the page that shows it. */
export class OfferNote {
  listen(): void {}
  explain(_isPlaceTaken: boolean, mayBeThere: boolean): void {
    offer.mayBeThere ||= mayBeThere;
  }
  show(text: string): void {
    offer.text = text;
    offer.mayBeThere &&= text !== '';
  }
}

/** Stands for what the page shows at the caret. */
export class HeldText {
  listen(): void {}
  show(): void {}
}
