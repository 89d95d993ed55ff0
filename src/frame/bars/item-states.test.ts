/*
 * Checks that the main bar's items follow the states of commands and the permission to edit. Each
 * test opens bars with openTestBars, feeds them through `tell` and `permit`, and reads the result
 * from the bar registered as 'editbar'.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { DocumentType } from '../../document/document-layer';
import { bars } from '../../kit/toolbar';
import { openTestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

/**
 * An id that the bar lacks also gives 'on', so only an expected 'off' or 'pressed' proves that the
 * item is there.
 */
const look = (id: string): string => {
  const { disabled, checked } = bars.get('editbar')?.get(id) ?? {};
  return `${disabled ? 'off' : 'on'}${checked ? ' pressed' : ''}`;
};

// One item answers to different commands: with objects selected, 'rightpara' follows
// ObjectAlignRight, and LeftPara presses nothing. In a spreadsheet, an entry's `vynsheet` comes
// before both, whatever is selected.
test.each<[DocumentType, 'text' | 'complex', string, string]>([
  ['text', 'text', '.vyn:LeftPara', 'leftpara'],
  ['text', 'text', '.vyn:ObjectAlignLeft', ''],
  ['text', 'complex', '.vyn:LeftPara', ''],
  ['text', 'complex', '.vyn:ObjectAlignRight', 'rightpara'],
  ['presentation', 'complex', '.vyn:AlignCenter', 'centerpara'],
  ['spreadsheet', 'complex', '.vyn:AlignHorizontalCenter', 'centerpara'],
  ['drawing', 'text', '.vyn:Bold', 'bold'],
])('in a %s with a %s selection, %s shows at "%s"', (docType, selection, command, expected) => {
  const { map, tell } = openTestBars(docType);
  // Has to precede `tell`, since itemsThatShow matches commands to items by the selection at the
  // time it is asked.
  map.clipboard!.selectionType = selection;
  tell(command, 'true');
  const pressed = bars.get('editbar')?.items.filter(({ checked }) => checked);
  expect(pressed?.map(({ id }) => id).join()).toBe(expected);
});

test('items follow the core as long as one may edit', () => {
  const { tell, permit } = openTestBars();
  // 'disabled' also takes the pressed look away, so 'enabled' gives a plain 'on'. 'a value' fits
  // no branch of showToggle and leaves the item alone.
  const steps = ['true', 'disabled', 'enabled', 'a value'].map((state) => {
    tell('.vyn:Bold', state);
    return look('bold');
  });
  expect(steps).toEqual(['on pressed', 'off', 'on', 'on']);
  tell('.vyn:HyperlinkDialog', 'disabled');
  expect(look('link')).toBe('off');

  tell('.vyn:Undo', 'disabled');
  tell('.vyn:Redo', 'enabled');
  // For readers, 'true' still presses Bold but doesn't enable it, hence 'off pressed'. Undo and
  // redo are usable by readers and keep the states told before.
  permit('readonly');
  tell('.vyn:Italic', 'disabled');
  tell('.vyn:Bold', 'true');
  tell('.vyn:Underline', 'enabled');
  expect(['bold', 'underline', 'inserttable', 'undo', 'redo'].map(look)).toEqual([
    ...['off pressed', 'off', 'off', 'off', 'on'],
  ]);
  permit('edit');
  expect(['bold', 'italic', 'underline', 'link', 'undo'].map(look)).toEqual([
    ...['on pressed', 'off', 'on', 'off', 'off'],
  ]);
});

test.each<[DocumentType, 'desktop' | 'mobile', string, string]>([
  ['text', 'mobile', '.vyn:DefaultBullet', 'defaultbullet-text'],
  ['text', 'mobile', '.vyn:MergeCells', 'togglemergecells'],
  ['spreadsheet', 'mobile', '.vyn:BackgroundColor', 'backcolor'],
  ['spreadsheet', 'desktop', '.vyn:ConditionalFormatMenu', 'conditionalformaticonset'],
  ['presentation', 'desktop', '.vyn:SetDefault', 'resetslidra'],
  // The core tells no arguments.
  ['drawing', 'desktop', '.vyn:Text', 'inserttextbox'],
])(
  'in a %s on a %s device, %s decides about "%s", when editing begins and later',
  (docType, device, command, id) => {
    const { tell, permit } = openTestBars(docType, device);
    permit('readonly');
    // showToggle ignores this while reading, so the first 'off' has to come from the stored state
    // that followPermission looks up.
    tell(command, 'disabled');
    permit('edit');
    const looks = [look(id)];
    for (const state of ['enabled', 'disabled']) {
      tell(command, state);
      looks.push(look(id));
    }
    expect(looks).toEqual(['off', 'on', 'off']);
  },
);

// 255 has only its lowest byte set, which is blue. 'disabled' is no number, so showColour returns
// before it sets a stripe.
test.each([
  ['.vyn:FontColor', '255', 'fontcolor', '#0000ff'],
  ['.vyn:CharBackColor', '-1', 'backcolor', 'transparent'],
  ['.vyn:BackColor', 'disabled', 'backcolor', undefined],
])('%s with %s gives %s the stripe %s', (command, state, id, expected) => {
  openTestBars().tell(command, state);
  expect(bars.get('editbar')?.get(id)?.stripe).toBe(expected);
});
