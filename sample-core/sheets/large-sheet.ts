import type { CellFormat } from './model/cell';
import { columnCount, keyOf, rowCount } from './model/places';
import { Sheet } from './model/sheet';
import { writeSheetFile } from './model/sheet-file';

const directions = ['N', 'NE', 'E', 'SE', 'S', 'SW', 'W', 'NW'];
const notes = [
  'Fog until noon',
  'Two seals on the lower step',
  'The supply boat came',
  'Cleaned the lens',
  'Northern lights',
  'Spray up to the gallery',
  'A heron, again',
];

const heading: CellFormat = { bold: true, color: '#ffffff', fill: '#1d4e79', verticalAlign: 'middle' };
const columns: [name: string, widthTwips: number, format: CellFormat][] = [
  ['Day', 1500, { number: 'date' }],
  ['Hour', 900, { color: '#6b7280' }],
  ['Tide (m)', 1300, { number: 'number', decimals: 2 }],
  ['Wind (m/s)', 1400, { number: 'number', decimals: 1 }],
  ['From', 900, { align: 'center' }],
  ['Air (°C)', 1300, { number: 'number', decimals: 1 }],
  ['Pressure (hPa)', 1800, { number: 'number', decimals: 0 }],
  ['Notes', 3600, { color: '#6b7280' }],
];

const rowTwips = 300;
const firstDay = Date.UTC(2019, 0, 1);
const hourMs = 3_600_000;

/** What the instruments of a lighthouse measured, hour by hour. It is always the same for one number of rows. */
export function writeReadings(count: number): string {
  const sheet = Sheet.named('Readings');
  const { properties, cells } = sheet;
  properties.frozen = { column: 2, row: 1 };
  let { sizes } = properties.columns;
  for (const [column, [name, width]] of columns.entries()) {
    cells.set(keyOf({ column, row: 0 }), { input: name, format: heading });
    sizes = sizes.with(column, column, () => width);
  }
  properties.columns = properties.columns.with({ sizes });
  properties.rows = properties.rows.with({
    sizes: properties.rows.sizes.with(0, rowCount - 1, () => rowTwips),
  });
  const last = Math.min(count, rowCount - 2);
  for (let row = 1; row <= last; row += 1)
    for (const [column, input] of readingAt(row - 1).entries())
      if (input) cells.set(keyOf({ column, row }), { input, format: columns[column]![2] });
  // Whoever rushes there finds that there is an end.
  const end = { column: columnCount - 1, row: rowCount - 1 };
  cells.set(keyOf(end), { input: 'The end', format: { bold: true, align: 'center' } });
  return writeSheetFile([sheet]);
}

function readingAt(hour: number): string[] {
  const day = new Date(firstDay + hour * hourMs).toISOString().slice(0, 10);
  const season = Math.cos((hour / 8766) * 2 * Math.PI);
  const weather = Math.sin(hour / 61) + Math.sin(hour / 149 + 2) + chanceAt(hour) / 2;
  const tide = 1.9 * Math.sin((hour / 12.42) * 2 * Math.PI) + 0.4 * Math.sin(hour / 113);
  const warmth = 8 - 8 * season - 2.5 * Math.cos((((hour % 24) - 3) / 12) * Math.PI) - weather;
  const note = chanceAt(hour * 7 + 1) > 0.985 ? notes[Math.floor(chanceAt(hour + 0.5) * notes.length)]! : '';
  return [
    day,
    `${String(hour % 24).padStart(2, '0')}:00`,
    tide.toFixed(2),
    Math.max(0.2, 7 + 2 * season + 3.2 * weather).toFixed(1),
    directions[Math.floor((weather + 3) * 1.6 + hour / 400) % directions.length]!,
    warmth.toFixed(1),
    (1013 - 9 * weather).toFixed(0),
    note,
  ];
}

/** From 0 to 1, and always the same for the same number. */
function chanceAt(number: number): number {
  const value = Math.sin(number * 127.1) * 43_758.545;
  return value - Math.floor(value);
}
