/*
 * Drives the status bar as the core and the user would, and reads the outcome from the bar's
 * items, the page's elements and the commands sent. In these tests "tell" reports a state,
 * "receive" brings a whole message, "permit" changes the permission and "click" names an item,
 * with an entry of its menu behind a colon. The steps within a test build on each other, so their
 * order matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bars } from '../../kit/toolbar';
import { openTestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

/**
 * Looks the item up anew at each call, so an expectation sees its present state.
 */
const item = (id: string) => bars.get('actionbar')?.get(id);
/**
 * Fields that only show text are read from the page, since their text is written into the element
 * and not into the bar's item.
 */
const textOf = (id: string): string | undefined => document.getElementById(id)?.textContent;

test('functions are chosen by ticks, and "None" stands alone', () => {
  const { takeCommands, click, tell, permit } = openTestBars('spreadsheet');
  const values = ['4', '4', '1', '512'].map((id) => {
    click(`StateTableCellMenu:${id}`);
    return /"value":(\d+)/.exec(takeCommands().join())?.[1];
  });
  // Starts from 2 and 512. Ticking 4 gives 518, unticking it 514. "None" drops the others and
  // gives 1, and ticking 512 drops "None" again.
  expect(values).toEqual(['518', '514', '1', '512']);
  tell('.vyn:StatusBarFunc', '8196');
  // 8196 is 8192 and 4, so exactly these two are ticked.
  expect(item('StateTableCellMenu')?.selected).toEqual(['4', '8192']);
  tell('.vyn:StatusBarFunc', '0');
  // A sum of 0 has no function in it and is shown as "None".
  expect(item('StateTableCellMenu')?.selected).toEqual(['1']);
  // The core takes none from readers.
  permit('view');
  expect(item('StateTableCellMenu')?.disabled).toBe(true);
});

test('the zoom is shown by its name, and goes no further than it can', () => {
  const { map, click } = openTestBars();
  const captions = [12, 13, 18].map((level) => {
    map.setZoom(level);
    return `${item('zoom')?.text} ${item('zoom')?.selected}`;
  });
  // Levels count from 1: the twelfth name is 150, the thirteenth 175 and the eighteenth, the last,
  // 400.
  expect(captions).toEqual(['150 zoom150', '175 zoom175', '400 zoom400']);
  click('zoomin');
  // Level 18 is the highest, so zooming in from there changes nothing.
  expect(map.getZoom()).toBe(18);
  click('zoomreset');
  expect([map.getZoom(), item('zoom')?.text]).toEqual([10, '100']);
});

test('languages are sorted by their names, with the current one marked', () => {
  const { takeCommands, receive, tell, click } = openTestBars();
  tell('.vyn:LanguageStatus', 'English (USA);en-US');
  const values = ['German (Germany);de-DE', 'English (USA);en-US', 'Czech;cs-CZ'];
  const list = `commandvalues: ${JSON.stringify({ commandName: '.vyn:LanguageStatus', commandValues: values })}`;
  receive(list);
  const { items = [], selected, text } = item('LanguageStatus') ?? {};
  // The core's order is German, English, Czech. The two entries that are no languages keep their
  // places at both ends.
  expect(items.map((entry) => entry.text)).toEqual([
    ...[
      'None (Do not check spelling)',
      'Czech',
      'English (USA)',
      'German (Germany)',
      'Reset to Default Language',
    ],
  ]);
  expect([selected, text]).toEqual(['English (USA);en-US', 'English (USA)']);
  tell('.vyn:LanguageStatus', 'disabled');
  // The list comes again while the state is "disabled". That word must not end up in the bar as if
  // it were a language.
  receive(list);
  expect(item('LanguageStatus')?.text).toBe('');
  click('LanguageStatus:German (Germany);de-DE');
  // The command carries the name alone, without the code behind the semicolon, and with its blank
  // encoded.
  expect(takeCommands()).toEqual(['vyn .vyn:LanguageStatus?Language:string=Default_German%20(Germany)']);
});

test('says whether one may edit, and how one writes', () => {
  const { map, tell, permit } = openTestBars();
  const close = vi.fn();
  Object.assign(map, { hyperlinkPopup: { close } });
  tell('.vyn:InsertMode', 'false');
  // Overwriting still has a caret, so the popup of a link stays open.
  expect([textOf('InsertMode'), close.mock.calls]).toEqual(['Overwrite', []]);
  // An empty state means that there is no way of writing at the moment, unlike "false", which
  // means overwriting.
  tell('.vyn:InsertMode', '');
  expect(textOf('InsertMode')).toBe('Insert mode: inactive');
  expect(close).toHaveBeenCalledOnce();
  const labels = (['readonly', 'view', 'edit'] as const).map((permission) => {
    permit(permission);
    return `${textOf('PermissionMode')} ${item('LanguageStatus')?.disabled}`;
  });
  // Everything but "edit" counts as reading, and locks the choice of language too.
  expect(labels).toEqual(['Read-only true', 'Read-only true', 'Edit false']);
});

test('the buttons for pages stop at the first and the last one', () => {
  const { map } = openTestBars();
  // Pages count from 0 here, so the last of three is 2.
  const states = [0, 1, 2].map((currentPage) => {
    map.fire('pagenumberchanged', { currentPage, pages: 3, docType: 'text' });
    return [item('prev')?.disabled, item('next')?.disabled];
  });
  expect(states).toEqual([
    [true, false],
    [false, false],
    [false, true],
  ]);
});
