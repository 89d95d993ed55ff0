/*
 * Runs animations on a real test container, with mocks in place of the section's callbacks. Each
 * test starts one, moves the fake clock on, and judges by the draw calls, the `isAnimating` mark
 * and whether another animation may start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestContainer, createTestSection } from './test-container';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function createAnimated() {
  const container = createTestContainer();
  const onDraw = vi.fn<(elapsedMs?: number) => void>();
  const onAnimationEnded = vi.fn();
  const section = createTestSection('section', { onDraw, onAnimationEnded });
  container.addSection(section);
  onDraw.mockClear();
  return { container, section, onDraw, onAnimationEnded };
}

test('an animation draws each display frame until its time is over, then the resting state', () => {
  const { container, section, onDraw, onAnimationEnded } = createAnimated();
  expect(section.startAnimating(100)).toBe(true);
  expect(container.startAnimating('another', 100)).toBe(false);
  container.requestReDraw();
  // The start draws synchronously with 0 ms elapsed, and the redraw asked for meanwhile is
  // dropped, which leaves one call.
  expect(onDraw.mock.calls).toEqual([[0]]);
  vi.advanceTimersByTime(50);
  expect(onDraw.mock.lastCall![0]).toBeGreaterThan(30);

  section.resetAnimation();
  vi.advanceTimersByTime(80);
  // By now 130 ms have passed since the start, more than the 100 asked for: only the reset keeps
  // it running.
  expect(section.isAnimating).toBe(true);
  vi.advanceTimersByTime(60);
  expect(section.isAnimating).toBe(false);
  expect(onAnimationEnded).toHaveBeenCalledOnce();
  expect(onDraw.mock.lastCall).toEqual([undefined]);
  const drawn = onDraw.mock.calls.length;
  vi.advanceTimersByTime(100);
  expect(onDraw).toHaveBeenCalledTimes(drawn);
});

// The ending frame looks the section up by name. Once that is removed nobody is told, hence 0
// endings, yet the container must be free for the next animation.
test.each<[string, (animated: ReturnType<typeof createAnimated>) => void, endings: number]>([
  ['it is stopped', ({ container }) => container.stopAnimating(), 1],
  ['its section goes', ({ container }) => container.removeSection('section') && container.stopAnimating(), 0],
])('an animation ends before its time when %s', (_when, end, endings) => {
  const animated = createAnimated();
  animated.section.startAnimating(10_000);
  vi.advanceTimersByTime(5000);
  expect(animated.section.isAnimating).toBe(true);
  end(animated);
  vi.advanceTimersByTime(20);
  expect(animated.container.startAnimating('another', 100)).toBe(true);
  expect(animated.onAnimationEnded).toHaveBeenCalledTimes(endings);
});

test('an animation goes on, and ends, although a section failed to draw', () => {
  const { section, onDraw } = createAnimated();
  onDraw.mockImplementationOnce(() => {
    throw new Error('no font');
  });
  // The first draw happens inside `startAnimating`, so its error reaches the caller. The next
  // frame was requested before it, and still brings the animation to its end.
  expect(() => section.startAnimating(50)).toThrow('no font');
  vi.advanceTimersByTime(100);
  expect(section.isAnimating).toBe(false);
});
