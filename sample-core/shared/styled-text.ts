/** A text of which some letters are bold. It never changes. */
export class StyledText {
  /** The weights are as long as the text, with a "b" for each bold letter and a blank for the others. */
  private constructor(
    readonly text: string,
    private readonly weights: string,
  ) {}

  static of(text: string, isBold = false): StyledText {
    return new StyledText(text, (isBold ? 'b' : ' ').repeat(text.length));
  }

  get length(): number {
    return this.text.length;
  }

  get isBold(): boolean {
    return this.length > 0 && !this.weights.includes(' ');
  }

  /** Its pieces of one weight each. */
  get runs(): { text: string; isBold: boolean }[] {
    if (!this.weights.includes('b')) return this.text ? [{ text: this.text, isBold: false }] : [];
    return Array.from(this.weights.matchAll(/b+| +/g), ({ 0: run, index }) => ({
      text: this.text.slice(index, index + run.length),
      isBold: run.startsWith('b'),
    }));
  }

  get lines(): StyledText[] {
    let start = 0;
    return this.text.split('\n').map((line) => {
      const end = start + line.length;
      const content = this.slice(start, end);
      start = end + 1;
      return content;
    });
  }

  slice(start: number, end = this.length): StyledText {
    return new StyledText(this.text.slice(start, end), this.weights.slice(start, end));
  }

  replace(start: number, end: number, inserted: StyledText): StyledText {
    return new StyledText(
      this.text.slice(0, start) + inserted.text + this.text.slice(end),
      this.weights.slice(0, start) + inserted.weights + this.weights.slice(end),
    );
  }

  plus(next: StyledText): StyledText {
    return this.replace(this.length, this.length, next);
  }

  equals(other: StyledText): boolean {
    return this.text === other.text && this.weights === other.weights;
  }

  /** How many letters both begin with. */
  commonLength(other: StyledText): number {
    const end = Math.min(this.length, other.length);
    let length = 0;
    while (length < end && this.isSameAt(length, other)) length++;
    return length;
  }

  private isSameAt(index: number, other: StyledText): boolean {
    return this.text[index] === other.text[index] && this.weights[index] === other.weights[index];
  }
}
