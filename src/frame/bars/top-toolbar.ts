import type { WOPI } from '../../host/wopi';
import { createBar, type Bar } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { CommandState } from '../../map/state-change-handler';
import type { RemovableControl } from '../frame-parts';
import { answerClick } from './item-clicks';
import { followPermission, showCommandState } from './item-states';
import { showFittingItems } from './item-visibility';
import { StyleBox } from './style-box';
import { renewToolbarPlace } from './toolbar-place';
import { getToolItems, itemsOfDocument } from './top-toolbar-items';

/** The tools below the menus, on desktops and tablets. */
export class TopToolbar implements RemovableControl {
  private map!: DocumentMap;
  private bar!: Bar;
  private styleBox: StyleBox | undefined;
  private readonly hooks = new AbortController();

  onAdd(map: DocumentMap): void {
    this.map = map;
    this.create();
    const { signal } = this.hooks;
    map.on('doclayerinit', () => this.onDocLayerInit(), signal);
    map.on('updatepermission', (event) => this.onUpdatePermission(event), signal);
    map.on('wopiprops', () => this.onWopiProps(map.wopi), signal);
    map.on('commandstatechanged', ({ commandName, state }) => this.showState(commandName, state), signal);
    map.on('contextchange', ({ context }) => showFittingItems(this.bar, context), signal);
    map.on('updatetoolbarcommandvalues', (event) => this.updateCommandValues(event), signal);
  }

  onRemove(): void {
    this.hooks.abort();
    this.bar.destroy();
    document.getElementById('toolbar-up')?.remove();
  }

  private create(): void {
    const { map } = this;
    const place = renewToolbarPlace(map);
    this.bar = createBar('editbar', place, getToolItems(map), {
      label: _('Tools'),
      onClick: (event) => answerClick(map, event),
      onRefresh: (item, element) => {
        if (map.isRestrictedUser()) map.hideRestrictedItems(item, element);
      },
    });
    const styles = this.selectOf('styles');
    if (styles) this.styleBox = new StyleBox(map, styles);
    const fonts = this.selectOf('fonts');
    if (fonts) map.createFontSelector(fonts, this.hooks.signal);
    const sizes = this.selectOf('fontsizes');
    if (sizes) map.createFontSizeSelector(sizes, this.hooks.signal);
    // Until there is a document, one can't change anything.
    const permission = { perm: map.permission ?? 'view' };
    followPermission(map, permission);
    this.onUpdatePermission(permission);
  }

  private selectOf(id: string): HTMLSelectElement | null | undefined {
    return this.bar.elementOf(id)?.querySelector('select');
  }

  /** The kind of document is known now. */
  onDocLayerInit(): void {
    const { map, bar } = this;
    const docType = map.docLayer?.docType ?? 'text';
    if (docType === 'spreadsheet') {
      bar.remove('styles');
      this.styleBox = undefined;
      markSpreadsheet(map);
    } else if (docType === 'presentation') this.styleBox?.offerLayouts();
    bar.show(...itemsOfDocument[docType]);
    showFittingItems(bar);
    // The host may have forbidden some commands meanwhile.
    bar.refresh();
  }

  onWopiProps({ HideSaveOption, HidePrintOption, EnableInsertRemoteImage }: WOPI): void {
    const { bar } = this;
    if (HideSaveOption) bar.hide('save');
    if (HidePrintOption) bar.hide('print');
    // The row would begin with a line.
    if (HideSaveOption && HidePrintOption && mode.isDesktop()) bar.hide('savebreak');
    if (!EnableInsertRemoteImage) return;
    bar.hide('insertgraphic');
    bar.show('menugraphic');
  }

  /** The items follow the permission like those of every main bar. */
  onUpdatePermission({ perm }: MapEvents['updatepermission']): void {
    const { stateChangeHandler: states, docLayer: layer } = this.map;
    const commands = {
      styles: layer?.docType === 'presentation' ? '.vyn:AssignLayout' : '.vyn:StyleApply',
      fonts: '.vyn:CharFontName',
      fontsizes: '.vyn:FontHeight',
    };
    for (const [id, command] of Object.entries(commands)) {
      const select = this.selectOf(id);
      if (select) select.disabled = perm !== 'edit' || states.getItemValue(command) === 'disabled';
    }
  }

  private showState(commandName: string, state: CommandState): void {
    if (commandName === '.vyn:StyleApply') this.showStyle(state);
    else showCommandState(this.map, commandName, state);
  }

  private showStyle(state: CommandState): void {
    // The box of presentations holds layouts. Several styles at once are told as an empty text.
    if (this.map.docLayer?.docType !== 'presentation') this.styleBox?.showStyle(String(state ?? ''));
  }

  updateCommandValues({ commandName }: MapEvents['updatetoolbarcommandvalues']): void {
    if (commandName === '.vyn:StyleApply') this.styleBox?.update();
  }

  /** For a bar that comes after the states. */
  updateControlsState(): void {
    for (const [command, state] of Object.entries(this.map.stateChangeHandler.getItems()))
      this.showState(command, state);
  }
}

/** A sheet has two bars above it. */
function markSpreadsheet(map: DocumentMap): void {
  const wrapper = document.getElementById('toolbar-wrapper');
  wrapper?.classList.add('spreadsheet');
  if (!mode.isTablet()) return;
  wrapper?.classList.add('tablet');
  map.options.documentContainer?.classList.add('tablet');
}
