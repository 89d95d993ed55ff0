import { expect, test, vi } from 'vitest';
import { QOUtil } from './qo-util';

test('the spinner turns an open ring', async () => {
  const canvas = document.createElement('canvas');
  const timer = QOUtil.startSpinner(canvas, 90);
  const context = canvas.getContext('2d')!;
  const isPainted = (x: number, y: number) => context.getImageData(x, y, 1, 1).data[3] !== 0;
  // The gap lies at the upper right of a ring that has not turned, and so it comes round to every quarter.
  const corners = [
    [40, 10],
    [40, 40],
    [10, 40],
    [10, 10],
  ] as const;
  for (const gap of corners) {
    await vi.waitFor(
      () => expect(corners.map(([x, y]) => isPainted(x, y))).toEqual(corners.map((c) => c !== gap)),
      {
        interval: 5,
      },
    );
  }
  clearInterval(timer);
});
