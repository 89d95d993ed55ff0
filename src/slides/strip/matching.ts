/** What stands in the strip for a slide. */
export interface Named {
  /** What the core calls the slide; "" as long as it has not told. */
  name: string;
}

/**
 * Puts what is known of the slides in the order of the names, so that each keeps what is its own wherever it goes. A new
 * slide that the core had no name for yet gets the name that is now in its place.
 */
export function matchSlides<Slide extends Named>(
  known: readonly Slide[],
  names: readonly string[],
  create: (name: string) => Slide,
): Slide[] {
  const byName = new Map<string, Slide[]>();
  for (const slide of known) {
    const same = byName.get(slide.name);
    if (same) same.push(slide);
    else byName.set(slide.name, [slide]);
  }
  return names.map((name, index) => {
    const found = name && byName.get(name)?.shift();
    if (found) return found;
    const inPlace = known[index];
    if (inPlace?.name !== '') return create(name);
    inPlace.name = name;
    return inPlace;
  });
}
