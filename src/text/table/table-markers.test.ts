/*
 * Checks where the markers around a table are drawn and what using them sends to the core. Each
 * test opens a document in which the core has told of one table, then plays both sides: mouse
 * events act for the user, further records for the core. Places are measured in pixels from the
 * map's corner while records and commands are in twips, at 15 twips to a pixel. The records are
 * shared between tests, so variants are spread into new objects.
 */
import { expect, test } from 'vitest';
import { openTestDocument } from '../../document/test-document';
import type { DocumentType } from '../../document/document-layer';
import type { DocumentMap } from '../../map/map';
import { TableMarkers } from './table-markers';
import '../../../page/styles/markers.css';
import '../../../page/styles/table-markers.css';

/**
 * Positions count from tableOffset, so the first inner border lies at 1440 + 3000 = 4440 twips, or
 * 296 pixels. These values are strings and those of the rows are numbers; both forms have to be
 * understood.
 */
const columns = {
  left: '0',
  right: '9000',
  tableOffset: '1440',
  entries: [{ position: '3000' }, { position: '6000' }],
};
const rows = { left: 0, right: 1000, tableOffset: 2000, entries: [{ position: 500 }] };
const table = { columns, rows };

function openTable(docType?: DocumentType, record: object = table) {
  const session = openTestDocument(docType);
  const { map, receive } = session;
  new TableMarkers(map).follow();
  const tell = (told: object): void => {
    receive(`tableselected: ${JSON.stringify(told)}`);
    map.fire('messagesdone');
  };
  tell(record);
  // Drops what opening and the first record have sent, so that the next take holds only what the
  // test causes.
  session.socket.take();
  const find = (kind: string): HTMLElement[] => [
    ...map.getContainer().querySelectorAll<HTMLElement>(`.table-${kind}`),
  ];
  const corner = map.getContainer().getBoundingClientRect();
  const areas = (kind: string): number[][] =>
    find(kind).map((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      return [x - corner.x, y - corner.y, width, height];
    });
  return { ...session, tell, find, areas };
}

const permit = (map: DocumentMap, permission: 'view' | 'edit'): void => {
  map.options.permission = permission;
  map.fire('updatepermission', { perm: permission });
};

/**
 * The event goes straight to its target without a hit test, so a press may name a point that is
 * not on the marker.
 */
const mouse = (target: EventTarget, type: string, clientX: number, clientY: number): void =>
  void target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY }));

test('markers stand at the borders, columns and rows of the table', () => {
  const { areas, tell, layer, map } = openTable();
  // The table is at 96, 133.3 and has columns of 200 pixels.
  expect(areas('column-resize-marker')).toEqual([92, 292, 492, 692].map((x) => [x, 133, 8, 14]));
  // The borders at 2500 and 3000 twips are 166.7 and 200 pixels down; half of the marker's 24 off
  // gives 155 and 188. The upper edge of the table has no marker.
  expect(areas('row-resize-marker')).toEqual([155, 188].map((y) => [50, y, 24, 24]));
  expect(areas('select-marker--column')).toEqual([96, 296, 496].map((x) => [x, 103, 198, 24]));
  const [row] = areas('select-marker--row');
  expect(row).toEqual([66, 133, 24, expect.closeTo(31.3, 1)]);

  permit(map, 'view');
  expect(areas('select-marker')).toEqual([]);
  permit(map, 'edit');
  expect(areas('select-marker')).toHaveLength(5);
  expect(layer.tableSelection.isAny).toBe(true);
  // The core may tell its state at any time.
  map.fire('docloaded', { status: true });
  expect(areas('select-marker')).toHaveLength(5);
  tell({});
  expect([areas('select-marker'), layer.tableSelection.isAny]).toEqual([[], false]);
});

test('a click selects a column from inside its first cell to inside its last one', () => {
  const { find, socket } = openTable();
  find('select-marker--column')[1]!.click();
  // The second column spans 4440 to 7440 twips, and the selection keeps 5 twips inside on every
  // side.
  expect(socket.take()).toEqual(['selecttext type=start x=4445 y=2005', 'selecttext type=end x=7435 y=2995']);
});

test('a border goes as far as the pointer, however fast that is, and comes back when the core refuses', () => {
  const { find, areas, socket, tell } = openTable();
  const marker = find('column-resize-marker')[2]!;
  mouse(marker, 'mousedown', 500, 100);
  // For a column only the 20 pixels across count; the 30 downwards are ignored.
  mouse(document, 'mousemove', 520, 130);
  // The pointer knows better where a dragged border is.
  tell({ columns, rows: { ...rows, right: 2000 } });
  expect(find('border-guide')).toHaveLength(1);
  mouse(document, 'mouseup', 520, 130);
  expect(areas('column-resize-marker')[2]).toEqual([512, 133, 8, 14]);
  expect(find('border-guide')).toEqual([]);
  const [command, ...others] = socket.take();
  expect(others).toEqual([]);
  expect(command).toMatch(/^vyn \.vyn:TableChangeCurrentBorderPosition /);
  // The third marker has index 1, because the left edge is not counted among the middle borders.
  // The offset is 20 * 15 = 300 twips.
  expect(JSON.parse(command!.slice(command!.indexOf('{')))).toEqual({
    BorderType: { type: 'string', value: 'column-middle' },
    Index: { type: 'uint16', value: 1 },
    Offset: { type: 'int32', value: expect.closeTo(300, 5) },
  });
  tell(table);
  expect(areas('column-resize-marker')[2]).toEqual([492, 133, 8, 14]);
});

test('a drag ends without a command when the table is not to be edited any more', () => {
  const { map, find, socket } = openTable();
  mouse(find('row-resize-marker')[0]!, 'mousedown', 60, 160);
  mouse(document, 'mousemove', 60, 190);
  // Losing the permission ends the drag, so the release that follows finds nothing to send.
  permit(map, 'view');
  mouse(document, 'mouseup', 60, 190);
  expect(socket.take().filter((message) => message.startsWith('vyn'))).toEqual([]);
});

test('on a slide, the left border stays, and a marker at the corner moves the table', () => {
  const rectangle = { x: '1440', y: '2000', width: '9000', height: '1000' };
  const { areas, tell, receive, map } = openTable('presentation', { ...table, rectangle });
  expect(areas('column-resize-marker')).toHaveLength(3);
  // The marker's corner is 28 pixels left of and above the table's: 96 - 28 = 68, and 133.3 - 28
  // gives 105.
  expect(areas('move-marker')).toEqual([[68, 105, 24, 24]]);
  receive('invalidatecursor: {"viewId":"0","rectangle":"1500, 2100, 15, 300"}', 'cursorvisible: true');
  map.fire('messagesdone');
  expect(areas('move-marker')).toEqual([]);
  tell({});
});

test('a table goes as far as the pointer, and its marker comes back when the core refuses', () => {
  const rectangle = { x: 1440, y: 2000, width: 9000, height: 1000 };
  const record = { ...table, rectangle };
  const { areas, find, receive, socket, tell } = openTable('presentation', record);
  receive('graphicselection: 1440, 2000, 9000, 1000, 0, {"id":"s1","isDraggable":true}');
  socket.take();
  mouse(find('move-marker')[0]!, 'mousedown', 80, 117);
  mouse(document, 'mousemove', 120, 137);
  // Another user writes in the table meanwhile.
  tell({ ...record, rows: { ...rows, right: 1100 } });
  mouse(document, 'mouseup', 120, 137);
  // Unlike a border's offset, this is the new place: 40 and 20 pixels are 600 and 300 twips, added
  // to 1440 and 2000.
  expect(socket.take()).toEqual([
    expect.stringMatching(/TransformDialog .*"TransformPosX".*"value":2040.*"value":2300/),
  ]);
  tell(record);
  expect(areas('move-marker')).toEqual([[68, 105, 24, 24]]);
});
