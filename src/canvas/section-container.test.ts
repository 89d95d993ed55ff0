/*
 * Exercises the container through its public methods, with small sections whose callbacks and
 * sizes the tests choose. The tests follow a section from being added through layout and drawing
 * to removal, and check the arithmetic that turns CSS sizes and document positions into canvas
 * pixels. Several replace `devicePixelRatio` or the console, which is undone after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { CSections } from './sections-table';
import { createTestContainer, createTestSection } from './test-container';

afterEach(() => vi.restoreAllMocks());

test('a section that cannot be found by its name is refused', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const container = createTestContainer();
  const add = (name: string): boolean => container.addSection(createTestSection(name));
  // Names are compared as they are, so 'tiles ' may stand beside 'tiles', but trimmed for the
  // blank and reserved checks, which refuses ' left '.
  expect([' ', 'tiles', 'tiles', 'tiles ', ' left '].map(add)).toEqual([false, true, false, true, false]);
  expect(log.mock.calls.flat()).toEqual([
    'Sections should have a "name" property.',
    'There is a section with the same name. Use doesSectionExist for existancy checks.',
    '"top", "left", "bottom" and "right" words are reserved. Choose another name for the section.',
  ]);
});

test('a section hears of its beginning, its layout and its end', () => {
  const container = createTestContainer();
  const heard: string[] = [];
  const section = createTestSection('section', {
    onInitialize: () => heard.push('initialize'),
    onResize: () => heard.push('resize'),
    onDraw: () => heard.push('draw'),
    onRemove: () =>
      heard.push(`remove, ${container.doesSectionExist('section') ? 'still' : 'no longer'} there`),
  });
  container.pauseDrawing();
  container.addSection(section);
  // During a pause a section is only initialized; layout and the first draw wait for the resume.
  expect(heard).toEqual(['initialize']);
  container.resumeDrawing();
  container.removeSection('section');
  expect(heard).toEqual(['initialize', 'resize', 'draw', 'remove, still there']);
  expect(container.removeSection('section')).toBe(false);
});

test('the canvas covers whole pixels of the display, and fills its parent when no size is given', () => {
  const container = createTestContainer();
  const onPixelRatioChange = vi.fn();
  container.onPixelRatioChange = onPixelRatioChange;
  vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(1.5);
  container.onResize(500.5, 300);
  // 500.5 × 1.5 = 750.75 is cut to 750 canvas pixels, and the style then goes back from these: 750
  // / 1.5 = 500.
  expect(container.getViewSize()).toEqual([750, 450]);
  expect(container.canvas.style.width).toBe('500px');
  expect(app).toMatchObject({ dpiScale: 1.5, roundedDpiScale: 2 });
  expect(onPixelRatioChange).toHaveBeenCalledOnce();

  document.body.innerHTML = '<div style="width: 200px; height: 100px"></div>';
  document.body.firstElementChild!.append(container.canvas);
  // A width of 0 counts as not given, so the parent's 200 × 1.5 = 300 is taken, while the given
  // height stays. The ratio is the same as before, so its callback isn't called again.
  container.onResize(0, 300);
  expect(container.getViewSize()).toEqual([300, 450]);
  expect(onPixelRatioChange).toHaveBeenCalledOnce();
});

test('a section that measures itself is as large to the eye when the page is zoomed', () => {
  const container = createTestContainer();
  const bar = createTestSection('bar');
  bar.measure = () => [20 * app.dpiScale, 10 * app.dpiScale];
  container.addSection(bar);
  expect(bar.size).toEqual([20, 10]);
  vi.spyOn(window, 'devicePixelRatio', 'get').mockReturnValue(1.5);
  // The new ratio has to be in `app.dpiScale` before the layout calls `measure` again, or the bar
  // would keep its old size.
  container.onResize(500, 300);
  expect(bar.size).toEqual([30, 15]);
});

test('nobody sees a resized canvas black, not even before anything may be drawn', async () => {
  const container = createTestContainer({ disableDrawing: true });
  container.onResize(50, 50);
  // Frame callbacks run in the order they were requested: the container's own, from `onResize`,
  // has filled the canvas before this one resolves.
  await new Promise(requestAnimationFrame);
  expect([...container.getContext().getImageData(20, 20, 1, 1).data]).toEqual([0xf8, 0xf9, 0xfa, 255]);
});

test('document objects move with the document and know when they are in view', () => {
  const container = createTestContainer();
  const onNewDocumentTopLeft = vi.fn();
  container.addSection(
    createTestSection('tiles', { ...CSections.Tiles, position: [50, 20], onNewDocumentTopLeft }),
  );
  // The anchor must be added first, as an unknown name leaves the container without one.
  container.setDocumentAnchorSection('tiles');
  const marker = createTestSection('marker', { ...CSections.Comment, name: 'marker', size: [10, 10] });
  marker.documentObject = true;
  container.addSection(marker);

  container.setDocumentBounds([-10.5, 20.5, 990, 620]);
  expect(app.file.viewedRectangle).toEqual([-10, 21, 1000, 599]);
  expect(onNewDocumentTopLeft).toHaveBeenCalledExactlyOnceWith([-10, 21]);
  marker.setPosition(99.5, 121);
  // The anchor's corner plus the distance from the document's corner in view: 50 + 100 + 10 = 160
  // and 20 + 121 - 21 = 120.
  expect(marker).toMatchObject({ position: [100, 121], myTopLeft: [160, 120], isVisible: true });

  container.setDocumentBounds([0, 131, 1000, 731]);
  expect(marker).toMatchObject({ myTopLeft: [150, 10], isVisible: true });
  // At 131 the marker, 10 high from 121, just touched the upper edge of the view and still counted
  // as visible. One pixel further it doesn't.
  container.setDocumentBounds([0, 132, 1000, 732]);
  expect(marker.isVisible).toBe(false);

  const map = { getPixelBoundsCore: () => ({ getSize: () => ({ x: 800 }) }) };
  Object.assign(marker, { docLayer: { isSheetRTL: () => true, map } });
  marker.setPosition(100, 132);
  // In a right-to-left sheet, x is measured from the right edge of the 800 wide view, and the
  // marker's own width comes off too: 690.
  expect(marker.myTopLeft).toEqual([50 + 800 - 100 - 10, 20]);
  // A full layout has to arrive at the same mirrored place as `setPosition`.
  container.reNewAllSections();
  expect(marker.myTopLeft).toEqual([50 + 800 - 100 - 10, 20]);
});

test('sections are mirrored in the page for tests that drive it', () => {
  const container = createTestContainer();
  // Set before the section is added, because the mirror elements are made during layout.
  container.testing = true;
  const tiles = createTestSection('tiles', { position: [20, 10] });
  container.addSection(tiles);
  const mirror = tiles.getTestDiv()!;
  expect(mirror.getBoundingClientRect()).toMatchObject({ x: 20, y: 10, width: 100, height: 100 });
  expect(mirror.textContent).toBe('{"top":0,"left":0,"width":100,"height":100}');
  container.removeSection('tiles');
  expect(mirror.isConnected).toBe(false);
});
