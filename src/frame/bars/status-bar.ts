/*
 * Builds the status bar, fills it with what the core reports, and turns clicks into actions. The
 * bar is made in two steps: onAdd creates the fixed items, and once the document's layer is ready
 * the fields for its kind are inserted. From then on each reported state goes through
 * onCommandStateChanged into a text, and for some commands also into ticks or classes. Each field
 * keeps its raw state on its element, so that its text can be written again later. Clicks are
 * sorted by what the item carries, a command, a zoom level or just an id.
 */
import { whenIdle } from '../../base/when-idle';
import { languageCommand, listLanguages } from '../../dialogs/languages';
import type { DocumentType } from '../../document/document-layer';
import { announceAtRest } from '../../kit/announce';
import { createBar, type Bar, type BarClick, type BarMenuEntry } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { StatusLine } from '../status-line';
import { runAction } from '../page-actions';
import { runItemCommand } from './item-commands';
import { showFittingItems } from './item-visibility';
import { writeOn } from './write-on';
import { createSearchField, runSearchButton, setupSearchInput } from './search-field';
import { getFixedItems, getStatusItems, zoomNames } from './status-bar-items';
import { learnNumbers, statusFields, type StatusField } from './status-texts';

/** The bar at the bottom of desktops and tablets: searching, where one is in the document, and the zoom. */
export class StatusBar implements Control {
  private map!: DocumentMap;
  private bar!: Bar;
  private readonly line = new StatusLine();

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.create();
    map.on('doclayerinit', () => this.onDocLayerInit());
    map.on('commandvalues', (event) => this.onCommandValues(event));
    map.on('commandstatechanged', (event) => this.onCommandStateChanged(event));
    map.on('contextchange', ({ context }) => showFittingItems(this.bar, context));
    map.on('updatepermission', ({ perm }) => this.showPermission(perm));
    map.on('zoomend', () => this.showZoom());
  }

  private create(): void {
    const { map } = this;
    const place = document.getElementById('toolbar-down');
    if (!place) return;
    const { field, group } = createSearchField(15);
    setupSearchInput(map, field);
    // A function rather than an element, so the widget is made when it is asked for. Without a
    // user list an empty element takes its place.
    const userList = (): HTMLElement =>
      map.uiManager.userList?.createUserListWidget() ?? document.createElement('div');
    this.bar = createBar('actionbar', place, getFixedItems(group, userList), {
      label: _('Status bar'),
      onClick: (event) => this.onClick(event),
    });
    // Fills the item that getFixedItems left empty. The same item later marks where the document's
    // fields go.
    this.bar.set('left', { html: this.line.element });
    this.line.onAdd(map);
  }

  private get docType(): DocumentType {
    // Text is assumed as long as there is no layer that knows better.
    return this.map.docLayer?.docType ?? 'text';
  }

  private onDocLayerInit(): void {
    const { map, bar, docType } = this;
    const { uiManager } = map;
    // Sheets are chosen by their tabs, so the buttons for turning pages go.
    if (docType === 'spreadsheet') bar.remove('prev', 'next', 'prevnextbreak');
    bar.insert('left', getStatusItems(docType));
    // The fields were only just inserted, so the permission has to be written into them now. Until
    // one is known, the document counts as read-only.
    this.showPermission(map.permission ?? 'view');
    showFittingItems(bar);
    if (uiManager.getSavedStateOrDefault('ShowStatusbar')) uiManager.showStatusBar();
    else uiManager.hideStatusBar(true);
    whenIdle(() => this.writeNumbers());
  }

  private writeNumbers(): void {
    learnNumbers();
    for (const field of statusFields.values()) {
      // The raw state, not the text, is what can be described again. Fields that have none yet are
      // left alone.
      const state = document.getElementById(field.id)?.dataset.state;
      if (state) this.fill(field, state);
    }
  }

  // ---- What the user does -----------------------------------------------------------------------------------

  private onClick({ target, item, subItem }: BarClick): void {
    const { map } = this;
    const clicked = subItem ?? item;
    // Comes before the check for disabled items and so runs for those too.
    writeOn(map, target);
    if (clicked.disabled) return;
    // The order decides: entries with a command of their own, such as languages, come first, then
    // zoom levels, then functions. What is left is known by its id, and an id that nobody knows
    // does nothing.
    if (clicked.vyn) runItemCommand(map, clicked);
    else if (clicked.scale) map.setZoom(clicked.scale, { animate: true });
    else if (subItem && item.id === 'StateTableCellMenu') this.chooseFunction(subItem);
    else if (!runSearchButton(map, target)) this.buttons[target]?.();
  }

  /**
   * The map is read only when a button is clicked. This field is set up with the object, before
   * onAdd has provided the map.
   */
  private readonly buttons: Record<string, () => void> = {
    zoomin: () => runAction(this.map, { id: 'zoomin' }),
    zoomout: () => runAction(this.map, { id: 'zoomout' }),
    zoomreset: () => runAction(this.map, { id: 'zoomreset' }),
    prev: () => this.turnPage('prev'),
    next: () => this.turnPage('next'),
    userlist: () => this.map.fire('openuserlist'),
    signstatus: () => this.map.sendVynCommand('.vyn:Signature'),
  };

  private turnPage(direction: 'prev' | 'next'): void {
    // Text documents turn pages, the others turn parts, such as slides.
    if (this.docType === 'text') this.map.goToPage(direction);
    else this.map.setPart(direction);
  }

  /** The bar has marked the entry already. */
  private chooseFunction({ id }: BarMenuEntry): void {
    const { bar, map } = this;
    // The bar may hold one id or a list of them; both become a list here.
    const marked = [bar.get('StateTableCellMenu')?.selected ?? []].flat();
    // Choosing "None" drops the rest, and choosing anything else drops "None". From 2, 512 and a
    // newly ticked 4 the sum becomes 518.
    const selected = id === none ? [none] : marked.filter((other) => other !== none);
    bar.set('StateTableCellMenu', { selected });
    // The 0 at the end is needed when the last tick was taken away, as reduce without a start
    // value throws on an empty list.
    const value = selected.reduce((sum, functionId) => sum + Number(functionId), 0);
    map.sendVynCommand('.vyn:StatusBarFunc', { StatusBarFunc: { type: 'unsigned short', value } });
  }

  // ---- What the core tells ----------------------------------------------------------------------------------

  private onCommandStateChanged(event: MapEvents['commandstatechanged']): void {
    const { commandName } = event;
    // What can't be done now has no value.
    const state = event.state === 'disabled' ? '' : event.state;
    const field = statusFields.get(commandName);
    // The text is only one part of it: the commands below change more than a text, and go on even
    // if no field belongs to them.
    if (field) this.fill(field, state);
    if (commandName === '.vyn:InsertMode') this.showInsertMode(state);
    else if (commandName === '.vyn:LanguageStatus') this.showLanguage(state);
    else if (commandName === '.vyn:StatusBarFunc') this.markFunctions(Number(state) || Number(none));
  }

  /** Kinds of documents have fields of their own, and the core may report what has none here. */
  private fill({ id, describe, inactive }: StatusField, state: string): void {
    const element = document.getElementById(id);
    if (!element) return;
    // Only a state with content is described. Otherwise the field shows its text for being
    // inactive, or nothing if it has none.
    const text = state ? describe(state, this.docType) : (inactive?.() ?? '');
    element.classList.toggle('ToolbarStatusInactive', !state);
    // Kept before the early return below, so that the newest state is stored even where it reads
    // the same as the last one.
    element.dataset.state = state;
    if (element.textContent === text) return;
    element.textContent = text;
    // The document itself is a picture, and turning its slides is silent. A small slide that takes the focus is read out.
    if (id === 'PageStatus') announceAtRest(() => (document.activeElement?.role === 'option' ? '' : text));
  }

  private showInsertMode(state: string): void {
    const { map } = this;
    const classes = document.getElementById('InsertMode')?.classList;
    // An empty state is neither "true" nor "false", and so removes both classes.
    classes?.toggle('insert-mode-true', state === 'true');
    classes?.toggle('insert-mode-false', state === 'false');
    // The state is a text, so "false" for overwriting also counts as true here and returns. Only
    // an empty state goes on.
    if (state || !map.hyperlinkPopup) return;
    // Without a caret, there is no link at the caret.
    map.hyperlinkUnderCursor = undefined;
    map.docLayer?.hyperlinkPopup.close();
  }

  private showLanguage(state: string): void {
    const name = nameIn(state);
    // Compares names without their codes, and before translation. If the list hasn't come yet or
    // lacks the language, nothing is marked, but the name is shown all the same.
    const entry = this.bar.get('LanguageStatus')?.items?.find(({ id = '' }) => nameIn(id) === name);
    this.bar.set('LanguageStatus', { text: _(name), selected: entry?.id });
  }

  private markFunctions(sum: number): void {
    const entries = this.bar.get('StateTableCellMenu')?.items ?? [];
    // Compares bit by bit: 8196 & 4 is 4 and 8196 & 8192 is 8192, while the other ids give 0 and
    // stay unticked.
    const selected = entries.flatMap(({ id }) => (id && Number(id) & sum ? [id] : []));
    this.bar.set('StateTableCellMenu', { selected });
  }

  private onCommandValues({ commandName, commandValues }: MapEvents['commandvalues']): void {
    // The same event brings the values of other commands as well, and those of languages count
    // only as a list.
    if (commandName !== '.vyn:LanguageStatus' || !Array.isArray(commandValues)) return;
    this.bar.set('LanguageStatus', { items: listLanguageEntries(commandValues) });
    // The state may have come before the list, when there was no entry to mark. So it is applied
    // again, except for "disabled", which is no language.
    const state = this.map.stateChangeHandler.getItemValue('.vyn:LanguageStatus');
    if (state && state !== 'disabled') this.showLanguage(String(state));
  }

  private showPermission(permission: string): void {
    const isReadOnly = permission !== 'edit';
    const label = document.getElementById('PermissionMode');
    // The label belongs to the document's fields and is missing until they are inserted; the
    // buttons below are set regardless.
    if (label) label.textContent = isReadOnly ? _('Read-only') : _('Edit', 'mode');
    label?.classList.toggle('status-readonly-mode', isReadOnly);
    label?.classList.toggle('status-edit-mode', !isReadOnly);
    for (const id of ['LanguageStatus', 'StateTableCellMenu']) this.bar.set(id, { disabled: isReadOnly });
  }

  private showZoom(): void {
    const { map, bar } = this;
    // Levels start at 1 and the list at 0. A level between two steps, such as 10.5, finds no name;
    // then the percentage is calculated and no entry is marked.
    const name = zoomNames[map.getZoom() - 1];
    const percent = name ?? Math.round(100 * map.getZoomScale(map.getZoom(), map.options.zoom));
    bar.set('zoom', { text: String(percent), selected: name ? `zoom${name}` : undefined });
  }
}

/** The function that stands for no function. */
const none = '1';

/** The core tells a language as its name and its code, with a semicolon between them. */
function nameIn(language: string): string {
  // A text without a semicolon is returned whole, so split yields a first part in every case.
  return language.split(';')[0]!;
}

/**
 * Puts the languages between two entries that are none. All of them carry a finished command,
 * which is why a click needs no case of its own for languages.
 */
function listLanguageEntries(languages: readonly unknown[]): BarMenuEntry[] {
  const entry = (id: string, text: string, name: string): BarMenuEntry => ({
    id,
    text,
    vyn: languageCommand('Default', name),
  });
  return [
    entry('nonelanguage', _('None (Do not check spelling)'), 'LANGUAGE_NONE'),
    ...listLanguages(languages).map(({ value, label, name }) => entry(value, label, name)),
    entry('reset', _('Reset to Default Language'), 'RESET_LANGUAGES'),
  ];
}
