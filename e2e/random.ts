/** The same numbers for the same seed. */
export function* randomNumbers(seed: number): Generator<number, never> {
  let state = seed;
  for (;;) {
    state = (state * 48271) % (2 ** 31 - 1);
    yield state;
  }
}
