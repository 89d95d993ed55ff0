/*
 * Checks where a container puts its sections and which of them share input. Sections are made by
 * hand, added to a container whose canvas starts at 1000 by 600, and their places or lists are
 * then compared with worked numbers. Adding a section can already lay it out, so a test may read
 * its place right afterwards. The expected numbers include a gap of one pixel, and they follow the
 * order of creation, which need not be that of the layout.
 */
import { expect, test, vi } from 'vitest';
import { CSections } from './sections-table';
import { createTestContainer, createTestSection, type TestSection } from './test-container';

type Place = [name: string, x: number, y: number, width: number, height: number];

function placesOf(sections: readonly TestSection[]): Place[] {
  return sections.map(({ name, myTopLeft, size }) => [name, ...myTopLeft, ...size]);
}

/**
 * No group sections are created here, so anchor pairs that name one are skipped, and the next pair
 * or the closing word decides. A size of 0 is filled by expansion along that axis; only the corner
 * header has both sizes fixed.
 */
function createHeaders(): TestSection[] {
  return [
    createTestSection('tiles', {
      ...CSections.Tiles,
      anchor: [
        ['column header', 'bottom', 'top'],
        ['row header', 'right', 'left'],
      ],
      size: [0, 0],
      expand: 'bottom left top right',
    }),
    createTestSection('overlay', { ...CSections.Overlays, boundTo: 'tiles' }),
    createTestSection('column header', {
      ...CSections.ColumnHeader,
      anchor: [
        ['column group', 'bottom', 'top'],
        ['corner header', 'right', 'left'],
      ],
      size: [0, 19],
      expand: 'right',
    }),
    createTestSection('row header', {
      ...CSections.RowHeader,
      anchor: [
        ['corner header', 'bottom', 'top'],
        ['row group', 'right', 'left'],
      ],
      size: [48, 0],
      expand: 'top bottom',
    }),
    createTestSection('corner header', {
      ...CSections.CornerHeader,
      anchor: [
        ['column group', 'bottom', 'top'],
        ['row group', 'right', 'left'],
      ],
      size: [48, 19],
    }),
  ];
}

test('headers and tiles share the canvas, with a gap between them', () => {
  const container = createTestContainer();
  const sections = createHeaders();
  container.pauseDrawing();
  for (const section of sections) container.addSection(section);
  container.resumeDrawing();
  // The corner header takes 48 by 19 at the origin, so the tiles begin at 48 + 1 = 49 and 19 + 1 =
  // 20. They reach the far edges: 1000 - 49 = 951 and 600 - 20 = 580.
  expect(placesOf(sections)).toEqual<Place[]>([
    ['tiles', 49, 20, 951, 580],
    ['overlay', 49, 20, 951, 580],
    ['column header', 49, 0, 951, 19],
    ['row header', 0, 20, 48, 580],
    ['corner header', 0, 0, 48, 19],
  ]);

  container.onResize(800, 500);
  expect(placesOf(sections)[0]).toEqual(['tiles', 49, 20, 751, 480]);

  // The corner header stays, but the tiles now fall back to 0, where it begins too. As it neither
  // ends before nor begins after that point, it does not limit them.
  container.removeSection('column header');
  container.removeSection('row header');
  expect(placesOf(sections)[0]).toEqual(['tiles', 0, 0, 800, 500]);
  container.removeSection('tiles');
  expect(sections[1]!.isLocated).toBe(false);
});

// From the far edges, position counts inwards: 1000 - 10 - 100 = 890 and 600 - 20 - 100 = 480. The
// edge "-left" puts the right side of the section at 300 without a gap, hence 300 - 100 = 200.
test.each<[string, Parameters<typeof createTestSection>[1], Place]>([
  ['the canvas edges', { anchor: 'bottom right', position: [10, 20] }, ['section', 890, 480, 100, 100]],
  ['the left of another', { anchor: ['top', ['other', 'left', 'left']] }, ['section', 299, 0, 100, 100]],
  ['the top of another', { anchor: [['other', 'top', 'top'], 'left'] }, ['section', 0, 199, 100, 100]],
  ['its own right edge', { anchor: ['top', ['other', '-left', 'left']] }, ['section', 200, 0, 100, 100]],
  [
    'its own right edge, growing to the left',
    { anchor: ['top', ['other', '-left', 'left']], expand: 'left' },
    ['section', 0, 0, 200, 100],
  ],
  // It begins right at the edge of the other one, which is thus no neighbour on its left.
  ['a touching neighbour', { position: [400, 250], expand: 'left' }, ['section', 0, 250, 400, 100]],
])('a section finds its place by %s', (_by, options, place) => {
  const container = createTestContainer();
  container.addSection(createTestSection('other', { position: [300, 200] }));
  const section = createTestSection('section', { processingOrder: 2, ...options });
  container.addSection(section);
  // A further layout must give the same place. For the section that grows to the left this needs
  // its first width of 100: with the stretched 200 it would start from 300 - 200 = 100.
  container.reNewAllSections();
  expect(placesOf([section])).toEqual([place]);
});

test('wrong anchors are reported, and lead to the corner', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const container = createTestContainer();
  container.addSection(createTestSection('late', { processingOrder: 2 }));
  const section = createTestSection('section', {
    position: [7, 7],
    anchor: [
      ['late', 'bottom', 'top'],
      ['late', 'right'],
    ],
  });
  container.addSection(section);
  // The position of 7 is ignored, since both axes return 0. The horizontal one has an even number
  // of words and is reported first; the vertical one names a section that is placed later.
  expect(section.myTopLeft).toEqual([0, 0]);
  expect(log.mock.calls.flat()).toEqual([
    'Section: section. Wrong anchor definition.',
    expect.stringMatching(/^Section: section\. Target section for anchor should be located before/),
  ]);
  log.mockRestore();
});

test('a section shares its input with those that it is bound to and that lie below it', () => {
  const container = createTestContainer();
  const sections = [
    createTestSection('tiles', { drawingOrder: 50 }),
    createTestSection('overlay', { boundTo: 'tiles', processingOrder: 2, drawingOrder: 71 }),
    createTestSection('grid', { boundTo: 'tiles', processingOrder: 3, drawingOrder: 40 }),
    createTestSection('apart'),
  ];
  for (const section of sections) container.addSection(section);
  container.updateBoundSectionLists();
  const namesBelow = (): string[][] => sections.map(({ boundsList }) => boundsList.map(({ name }) => name));
  expect(namesBelow()).toEqual([['grid', 'tiles'], ['grid', 'tiles', 'overlay'], ['grid'], ['apart']]);
  // No explicit update follows: the change of drawing order must renew the lists itself.
  sections[2]!.setDrawingOrder(80);
  expect(namesBelow()).toEqual([['tiles'], ['tiles', 'overlay'], ['tiles', 'overlay', 'grid'], ['apart']]);
});
