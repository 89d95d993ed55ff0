/*
 * Tests the bar below the small slides in presentations and drawings. openBar puts the bar's place
 * into the page, adds a PresentationBar to the test map and returns helpers that read its buttons.
 * The tests then tell command states, permissions and host properties in varying order, and check
 * what is enabled, named, asked and shown.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { bars } from '../../kit/toolbar';
import { partFeatures } from '../../pages/operations';
import { PresentationBar } from './presentation-bar';
import { openTestBars } from './test-bars';

afterEach(() => vi.unstubAllGlobals());

function openBar(docType: 'presentation' | 'drawing' = 'presentation') {
  const opened = openTestBars(docType);
  const { map } = opened;
  // onAdd gives up when this element is missing, so it has to be there first. It starts hidden so
  // that the last test can see it appear.
  document.body.insertAdjacentHTML(
    'beforeend',
    '<div id="presentation-toolbar" style="display: none"></div>',
  );
  Object.assign(map, partFeatures);
  new PresentationBar().onAdd(map);
  const bar = bars.get('presentation-toolbar')!;
  const pageItems = ['insertpage', 'duplicatepage', 'deletepage'];
  return {
    ...opened,
    bar,
    // Functions rather than values, so that each call reads the buttons as they are at that time.
    enabled: () => pageItems.filter((id) => !bar.get(id)!.disabled),
    hints: () => pageItems.map((id) => bar.get(id)!.hint),
  };
}

test('the buttons for slides follow their commands while one may edit', () => {
  const { tell, permit, enabled } = openBar();
  permit('edit');
  expect(enabled()).toEqual([]);
  tell('.vyn:InsertPage', 'enabled');
  tell('.vyn:DeletePage', 'enabled');
  // "true" is neither "enabled" nor "disabled", so the bar passes over it and the button stays
  // usable.
  tell('.vyn:DeletePage', 'true');
  expect(enabled()).toEqual(['insertpage', 'deletepage']);
  tell('.vyn:DeletePage', 'disabled');
  expect(enabled()).toEqual(['insertpage']);
  permit('view');
  expect(enabled()).toEqual([]);
  permit('edit');
  // The states told earlier are read again: inserting was last enabled and deleting last disabled,
  // so one button comes back.
  expect(enabled()).toEqual(['insertpage']);
});

test.each([
  ['presentation', 'slide', ['New Slide', 'Duplicate Slide', 'Delete Slide']],
  ['drawing', 'page', ['New Page', 'Duplicate Page', 'Delete Page']],
] as const)('in a %s one is asked before a %s goes', (docType, word, names) => {
  const { map, bar, tell, hints } = openBar(docType);
  const deletePage = vi.spyOn(map, 'deletePage').mockImplementation(() => {});
  // Runs the deletion at once, as if the selected slide were still the same when the answer comes.
  const way = { partAt: () => undefined, ifStillAt: (_slide: undefined, act: () => void) => act() };
  Object.assign(map.docLayer!, { slides: { selectedSlides: [0], way } });
  expect(hints()).toEqual(names);
  tell('.vyn:DeletePage', 'enabled');
  // The calls are counted over both rounds, so 0 after Cancel and 1 after OK mean that OK alone
  // deletes.
  const answers = ['Cancel', 'OK'].map((answer) => {
    bar.click('deletepage');
    const dialog = document.querySelector('dialog[open]')!;
    expect(dialog.textContent).toContain(`Are you sure you want to delete this ${word}?`);
    [...dialog.querySelectorAll('button')].find(({ textContent }) => textContent === answer)!.click();
    return deletePage.mock.calls.length;
  });
  expect(answers).toEqual([0, 1]);
});

// The third row has the host's word come after the document, so a button that is already shown has
// to go again.
test.each([
  ['presentation', false, 'before', true],
  ['presentation', true, 'before', false],
  ['presentation', true, 'after', false],
  ['drawing', false, 'before', false],
] as const)(
  'the slide show of a %s, with export hidden: %s, told %s the document: %s',
  (docType, HideExportOption, order, isOffered) => {
    const { map, bar } = openBar(docType);
    const tellHost = (): void => {
      Object.assign(map.wopi, { HideExportOption });
      map.fire('wopiprops', { HideExportOption });
    };
    if (order === 'before') tellHost();
    map.fire('doclayerinit');
    if (order === 'after') tellHost();
    expect([!bar.get('presentation')!.hidden, !bar.get('presentationbreak')!.hidden]).toEqual([
      isOffered,
      isOffered,
    ]);
    // The bar itself appears with the document, even where no slide show is offered.
    expect(document.getElementById('presentation-toolbar')!.style.display).toBe('');
  },
);
