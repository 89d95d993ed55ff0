/** The same numbers for the same seed. */
export function* randomNumbers(seed: number): Generator<number, never> {
  let state = seed;
  for (;;) {
    state = (state * 48271) % (2 ** 31 - 1);
    yield state;
  }
}

export class Dice {
  private readonly numbers: Generator<number, never>;

  constructor(seed: number) {
    this.numbers = randomNumbers(seed);
  }

  /** From 0 up to, but not including, `end`. */
  chance(end: number): number {
    // The lowest digits of neighbouring seeds are alike.
    return Math.floor(this.numbers.next().value / 7) % end;
  }

  pick<Choice>(choices: readonly Choice[]): Choice {
    return choices[this.chance(choices.length)]!;
  }
}
