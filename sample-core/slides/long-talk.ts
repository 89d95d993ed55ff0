/*
 * Writes a made-up presentation of a given length as JSON, with two filled placeholders and a
 * coloured rectangle on each slide.
 */
import { newPlaceholders } from './layouts';
import { type Slide, writePresentation } from './presentation';

const colours = ['#4a8fd9', '#5f9e6e', '#c8553d', '#e0a030', '#7d5ba6'];

/** A talk that nobody wants to hear, to see how the page copes with many slides. */
export function writeTalk(slideCount: number): string {
  const slides = Array.from({ length: Math.max(1, slideCount) }, (_, index): Slide => {
    const [title, text] = newPlaceholders(1);
    const fill = colours[index % colours.length]!;
    // Between 1500 and 12,120. As 7 and 60 share no divisor, a width comes back only after 60
    // slides.
    const width = 1500 + ((index * 7) % 60) * 180;
    return {
      layout: 1,
      shapes: [
        { ...title!, text: `Slide ${index + 1}` },
        { ...text!, text: `There are ${slideCount - index - 1} more after this one.` },
        { kind: 'rectangle', x: 825, y: 5250, width, height: 1500, fill, corner: 150 },
      ],
    };
  });
  return writePresentation({ slides });
}
