/*
 * Sets up a whole document page for tests: a test document, stubbed globals, the bars for the
 * chosen device and helpers to drive them. States and permissions go in as map events, clicks go
 * through the bars, and what comes out is collected from the socket and from the `postMessage`
 * event. Globals stay stubbed after the call, so the tests that use this must unstub them.
 */
import { vi } from 'vitest';
import { commandLabelTable } from '../../base/command-label-table';
import { buildCommandLabels, labelOf } from '../../base/command-labels';
import type { DocumentType } from '../../document/document-layer';
import { openTestDocument, type TestDocument } from '../../document/test-document';
import { bars } from '../../kit/toolbar';
import { StateChangeHandler } from '../../map/state-change-handler';
import type { MapEvents } from '../../map/events';
import { navigationFeatures } from '../../pages/navigation';
import { searchFeatures } from '../../document/search';
import { restrictionFeatures } from '../restrictions';
import { formattingFeatures } from './formatting';
import { MobileBottomBar } from './mobile-bottom-bar';
import { MobileTopBar } from './mobile-top-bar';
import { SearchBar } from './search-bar';
import { setupToolbar } from './setup-toolbar';
import { StatusBar } from './status-bar';
import { TopToolbar } from './top-toolbar';

export interface TestBars extends TestDocument {
  toolbar: TopToolbar;
  /** What the core tells of a command. */
  tell(command: string, state: string): void;
  /** Lets the user edit, or not any more. */
  permit(permission: 'edit' | 'view' | 'readonly'): void;
  /** Clicks an item, or an entry of its menu by "<item>:<entry>", in either bar. */
  click(target: string, color?: string): void;
  /** The office commands that were sent since the last call. */
  takeCommands(): string[];
  /** What the host page was told since the last call. */
  takePosts(): string[];
}

/** A document with its toolbar and its status bar, on a page of its own. */
export function openTestBars(
  docType: DocumentType = 'text',
  device: 'desktop' | 'tablet' | 'mobile' = 'desktop',
): TestBars {
  const opened = openTestDocument(docType);
  const { map, socket } = opened;
  // These stubs must stand before the bars are built, because the lists of items read their hints
  // from `_VYN` while they are put together.
  vi.stubGlobal('mode', {
    isDesktop: () => device === 'desktop',
    isTablet: () => device === 'tablet',
    isMobile: () => device === 'mobile',
    isChromebook: () => false,
  } satisfies Partial<typeof mode>);
  vi.stubGlobal('Params', { closeButtonEnabled: '' });
  vi.stubGlobal('docPermission', 'edit');
  vi.stubGlobal('vynCommandsArray', buildCommandLabels(commandLabelTable));
  vi.stubGlobal('_VYN', labelOf);
  document.body.insertAdjacentHTML(
    'beforeend',
    `<table><tr><td id="toolbar-logo"></td><td id="toolbar-up"></td></tr></table><div id="toolbar-down"></div><div id="toolbar-search" style="display: none"></div><input id="insertgraphic" type="file" />`,
  );
  // The four features are copied onto the map as they are, while printing, comments and the link
  // dialog become mocks: a click on those tools can be observed without opening anything.
  Object.assign(map, formattingFeatures, navigationFeatures, searchFeatures, restrictionFeatures, {
    print: vi.fn(),
    insertComment: vi.fn(),
    showHyperlinkDialog: vi.fn(),
    permission: 'edit',
  });

  // Added before the bars, as tools such as the line spacing menu ask `map.stateChangeHandler` for
  // the current states.
  map.addHandler('stateChangeHandler', StateChangeHandler);
  const toolbar = new TopToolbar();
  if (device === 'mobile')
    for (const bar of [new MobileBottomBar(docType), new MobileTopBar(docType), new SearchBar()])
      bar.onAdd(map);
  else {
    toolbar.onAdd(map);
    new StatusBar().onAdd(map);
  }
  setupToolbar(map);
  map.fire('doclayerinit');

  // Collecting begins after the bars are set up, so posts fired during `doclayerinit` are not in
  // the list. A post with arguments is stored as its id, a space and their JSON; one without is
  // just the id.
  const posts: string[] = [];
  map.on('postMessage', ({ msgId, args }: MapEvents['postMessage']) =>
    posts.push(args ? `${msgId} ${JSON.stringify(args)}` : msgId),
  );
  const permit: TestBars['permit'] = (permission) => {
    // Both places are set before the event fires, so a listener that reads either one finds the
    // new permission.
    map.options.permission = map.permission = permission;
    map.fire('updatepermission', { perm: permission });
  };
  permit('edit');
  // Throws away what the setup sent, so that the first `takeCommands` of a test holds just the
  // commands of that test.
  socket.take();
  return {
    ...opened,
    toolbar,
    permit,
    tell: (commandName, state) => map.fire('commandstatechanged', { commandName, state }),
    click: (target, color) => {
      // The part before the colon finds the bar, but the bar gets the whole target: for
      // "linespacing:spacepara2" it is looked up by "linespacing" and then clicks the entry. An
      // unknown id throws, so a misspelt target can't pass as a click without effect.
      const [id = ''] = target.split(':');
      const bar = [...bars.values()].find((bar) => bar.get(id));
      if (!bar) throw new Error(`No bar has "${id}".`);
      bar.click(target, color);
    },
    // Empties the socket's record: messages of other kinds are taken out and dropped along with
    // the commands.
    takeCommands: () => socket.take().filter((message) => message.startsWith('vyn ')),
    // `splice` empties the array in place; the listener above keeps pushing into the same one.
    takePosts: () => posts.splice(0),
  };
}
