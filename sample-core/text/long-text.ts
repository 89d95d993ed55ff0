import { StyledText } from '../shared/styled-text';
import { textBottom, textTop } from './layout/page-size';
import { TextLayout } from './layout/text-layout';

const winds = ['south-west', 'west', 'north-west', 'north', 'east', 'south-east', 'south'];
const strengths = ['hardly any wind', 'a light breeze', 'a fresh breeze', 'a strong wind', 'a storm'];
const skies = ['Clear', 'High clouds', 'Low clouds', 'Light rain', 'Heavy rain', 'Fog until noon', 'Hail'];
const ships = ['Marta', 'Northern Star', 'Elida', 'Good Hope', 'Selma', 'Three Brothers', 'Albatross'];
const ports = ['Bergen', 'Hull', 'Riga', 'Bremen', 'Gothenburg', 'Tallinn', 'Leith'];
const events = [
  'The seal came back to the lower step and stayed until the tide took his place away.',
  'Mended the railing on the north side. It holds, as long as nobody leans on it.',
  'The boat brought flour, lamp oil, and a letter for a keeper who left nine years ago.',
  'Cleaned the lens from noon until four. One can now count the islands through it.',
  'The clock in the kitchen stopped. The one on the stairs goes on and is wrong.',
  'Read the blue book again. It ends as it always does.',
  'Two gulls fought over a herring. A third one ate it.',
  'The gutter leaks in a new place, which is a change.',
  'Baked bread. The first loaf went to the sea, the second was good.',
  'Counted ninety-four steps, as every year.',
  'The apple tree has lost its last leaf and looks better than it has for weeks.',
  'Wrote three letters and posted none, for want of a boat.',
];

const dates = new Intl.DateTimeFormat('en-GB', { dateStyle: 'full', timeZone: 'UTC' });

const lineHeight = TextLayout.of(StyledText.of('\n')).caretAt(0).height;
const linesPerPage = Math.floor((textBottom(0) - textTop(0)) / lineHeight);

/** No entry has more lines. */
const longestEntry = 8;

/** The log of a lighthouse, with an entry for each day. It is always the same for one length. */
export function writeLog(pageCount: number): string {
  const entries = ['The log of the Skarholm light', ''];
  const day = new Date(Date.UTC(1881, 0, 1));
  const random = createRandom();
  for (let lineCount = 2; lineCount + longestEntry <= pageCount * linesPerPage;) {
    const entry = writeEntry(day, random);
    entries.push(entry);
    lineCount += TextLayout.of(StyledText.of(`\n${entry}`)).lineCount;
    day.setUTCDate(day.getUTCDate() + 1);
  }
  return entries.join('\n');
}

function writeEntry(day: Date, random: (end: number) => number): string {
  const pick = (list: string[]): string => list[random(list.length)] ?? '';
  const weather = `${pick(skies)}, ${pick(strengths)} from the ${pick(winds)}.`;
  const ship = `The ${pick(ships)} passed at ${6 + random(14)}:${10 + random(50)}, bound for ${pick(ports)}.`;
  return `${dates.format(day)}\n${weather} ${pick(events)} ${ship}\n`;
}

/** Gives whole numbers from 0 to below an end, the same ones each time. */
function createRandom(): (end: number) => number {
  let seed = 1881;
  return (end) => {
    seed = (seed * 48_271) % 2_147_483_647;
    return Math.floor((seed / 2_147_483_647) * end);
  };
}
