/*
 * Tests the bars a phone shows: which tools the edit bar offers in each context, what the buttons
 * send, and how panels, undo, formula buttons and the search bar give way to each other. Each test
 * opens the bars in mobile mode with openTestBars and drives them by clicks, map events and
 * changes of permission. It then reads the items back from the shared `bars`, or the commands
 * taken since the last look.
 */
import { expect, test, vi } from 'vitest';
import type { DocumentType } from '../../document/document-layer';
import { bars } from '../../kit/toolbar';
import { openTestBars } from './test-bars';

/**
 * The ids come in the order of the bar, so comparing the whole string checks the order as well as
 * the choice. Breaks are left out here, and a test of their own looks after them.
 */
const shown = (): string =>
  bars
    .get('editbar')!
    .items.filter(({ type, hidden }) => type !== 'break' && !hidden)
    .map(({ id }) => id)
    .join(' ');

const letters = 'bold italic underline fontcolor backcolor';
const lists = 'defaultnumbering-text defaultbullet-text incrementindent-text decrementindent-text';
const rows = 'insertrowsbefore insertcolumnsbefore togglemergecells';
const objects = 'aligncenter arrangemenu flipvertical fliphorizontal';

// Each row gives the type of document, the context and the ids expected from left to right.
test.each<[DocumentType, string, string]>([
  ['text', '', `showsearchbar ${letters} align-text ${lists}`],
  ['text', 'Table', `showsearchbar ${letters} setborderstyle align-table ${lists} ${rows}`],
  ['text', 'DrawText', `showsearchbar ${letters} align-table ${lists}`],
  ['text', 'Graphic', `showsearchbar wrapmenu ${objects}`],
  ['presentation', 'DrawPage', 'showsearchbar insertpage duplicatepage deletepage fullscreen-presentation'],
  ['drawing', 'Draw', `showsearchbar ${objects}`],
])('in a %s with the context "%s", the tools are %s', (docType, context, expected) => {
  const { map } = openTestBars(docType, 'mobile');
  // Without a context no event is fired, so the first row checks the tools as they are right after
  // opening.
  if (context) map.fire('contextchange', { context });
  expect(shown()).toBe(expected);
});

test('no two lines stand side by side or at the end, whatever is selected', () => {
  const { map } = openTestBars('text', 'mobile');
  for (const context of ['default', 'Text', 'DrawText', 'Table', 'Draw']) {
    map.fire('contextchange', { context });
    // Hidden items go first, because two lines with nothing but hidden tools between them would
    // touch on the screen.
    const types = bars
      .get('editbar')!
      .items.filter(({ hidden }) => !hidden)
      .map(({ type }) => (type === 'break' ? '|' : '-'));
    // With "-" for a tool and "|" for a line, "--|-" passes, while "-||-" and "--|" fail. The
    // context is passed along so that a failure names it.
    expect(types.join(''), context).not.toMatch(/\|\||\|$/);
  }
});

// The same button can send another command in another type of document, as the first two rows
// show. After a colon comes the id of an entry below the button.
test.each<[DocumentType, string, string]>([
  ['text', 'togglemergecells', '.vyn:MergeCells'],
  ['spreadsheet', 'togglemergecells', '.vyn:ToggleMergeCells'],
  ['presentation', 'textalign:centerpara', '.vyn:CenterPara'],
  ['text', 'insertrowsbefore:setoptimalrowheight', '.vyn:SetOptimalRowHeight'],
])('in a %s, "%s" sends %s', (docType, target, command) => {
  const { click, takeCommands } = openTestBars(docType, 'mobile');
  click(target);
  expect(takeCommands()).toEqual([`vyn ${command}`]);
});

test('of the panels that the top bar opens, only one is open', () => {
  const { map, click, permit, takeCommands } = openTestBars('text', 'mobile');
  // Keeps the order of opening and closing, which the checked buttons alone would not tell.
  const heard: string[] = [];
  map.on('mobilewizard', ({ data }) => heard.push(String(data.id)));
  map.on('closemobilewizard', () => heard.push('close'));
  map.menubar = { generateInsertMenuStructure: () => ({ id: 'insert' }) } as unknown as typeof map.menubar;
  const checked = (): unknown[] =>
    bars
      .get('actionbar')!
      .items.filter((item) => item.checked)
      .map(({ id }) => id);

  click('mobile_wizard');
  // Taking the commands empties the list, so the next check sees SidebarHide without the
  // SidebarShow from here.
  expect([checked(), takeCommands()]).toEqual([['mobile_wizard'], ['vyn .vyn:SidebarShow']]);
  click('insertion_mobile_wizard');
  expect([checked(), takeCommands()]).toEqual([['insertion_mobile_wizard'], ['vyn .vyn:SidebarHide']]);
  click('insertion_mobile_wizard');
  // A second press closes the panel again, which accounts for the last "close" and leaves no
  // button checked.
  expect([checked(), heard]).toEqual([[], ['close', 'insert', 'close']]);

  permit('view');
  click('mobile_wizard');
  // A viewer's click on the same button sends nothing, while the comments stay within reach.
  expect(takeCommands()).toEqual([]);
  expect(bars.get('actionbar')!.get('comment_wizard')?.disabled).toBeFalsy();
});

test('who begins to edit can undo what the core has told of before', () => {
  const { permit, tell } = openTestBars('text', 'mobile');
  const isDisabled = (): unknown => bars.get('actionbar')!.get('undo')?.disabled;
  permit('view');
  tell('.vyn:Undo', 'enabled');
  // The state is told while one may only view, so the button stays disabled. It has to be
  // remembered, because no second message comes after the change to editing.
  expect(isDisabled()).toBe(true);
  permit('edit');
  expect(isDisabled()).toBe(false);
});

test('while one writes a formula, it can be accepted and dropped where undo was', async () => {
  const { map } = openTestBars('spreadsheet', 'mobile');
  const isCaretVisible = vi.spyOn(map.docLayer!.ownCaret, 'isVisible').mockReturnValue(true);
  // The pair says whether undo is shown and whether accepting is shown; one should replace the
  // other.
  const tools = (): unknown[] =>
    ['undo', 'acceptformula'].map((id) => !bars.get('actionbar')!.get(id)?.hidden);
  // The bar reacts to a blur after a wait, so the false clock has to be in place before the events
  // start any timer.
  vi.useFakeTimers();
  map.fire('formulabarfocus');
  map.fire('formulabarblur');
  vi.advanceTimersByTime(250);
  // The caret is still visible when the wait ends, so the formula goes on and its buttons stay.
  expect(tools()).toEqual([false, true]);
  isCaretVisible.mockReturnValue(false);
  map.fire('formulabarblur');
  // Nothing changes at the moment of the blur; the buttons change back once the wait is over.
  expect(tools()).toEqual([false, true]);
  vi.advanceTimersByTime(250);
  expect(tools()).toEqual([true, false]);
  vi.useRealTimers();
});

test('the search bar takes the place of the tools until one hides it or stops writing', () => {
  const { click, permit, map } = openTestBars('text', 'mobile');
  // The first value stands for the tools, the second for the search bar.
  const places = (): boolean[] =>
    ['toolbar-down', 'toolbar-search'].map((id) => document.getElementById(id)!.style.display !== 'none');
  click('showsearchbar');
  expect([places(), document.activeElement?.id]).toEqual([[false, true], 'search-input']);
  // Watched from here on, so that calls made while the search bar opened do not count.
  const endSearch = vi.spyOn(map, 'onGotFocus');
  click('hidesearchbar');
  expect(places()).toEqual([true, false]);
  expect(endSearch).toHaveBeenCalled();
  click('showsearchbar');
  // A change of permission closes the search bar too, without a click.
  permit('readonly');
  expect(places()[1]).toBe(false);
});
