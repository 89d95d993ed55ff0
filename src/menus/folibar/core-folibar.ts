import { replaceControl } from '../../dialogs/replace-control';
import { findById } from '../../dialogs/element-index';
import type { WidgetChange, WidgetNode } from '../../dialogs/nodes';
import { drawToolIcons } from '../../dialogs/widgets/tool-button';
import type { DocumentType } from '../../document/document-layer';
import { runWithoutPopups } from '../../kit/popup';
import { ScrollArrows } from '../../kit/scroll-arrows';
import type { DocumentMap } from '../../map/map';
import type { FolibarBuilder } from './folibar-builder';

const retryMs = 3000;

/** The core has such a toolbar, too. Ours stays, but some of its lists come from there, such as the styles. */
export class CoreFolibar {
  /** Over the list of styles. */
  private arrows: ScrollArrows | undefined;
  private retry: ReturnType<typeof setInterval> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly builder: FolibarBuilder,
    private readonly container: HTMLElement,
    /** The tools may need more room now, or less. */
    private readonly onChange: () => void,
  ) {}

  follow(docType: DocumentType, signal: AbortSignal): void {
    const { map } = this;
    map.on('folibar', ({ id }) => this.onFolibar(id), signal);
    map.on('wiredialogupdate', ({ data }) => this.onWiredialogUpdate(data), signal);
    map.on('wiredialogaction', ({ data }) => this.onWiredialogAction(data), signal);
    signal.addEventListener('abort', () => {
      clearInterval(this.retry);
      this.arrows?.destroy();
    });
    // After a lost connection, the core has forgotten it.
    const followDocument = (isHere: boolean): void => {
      clearInterval(this.retry);
      if (!isHere) return;
      this.ask();
      if (docType !== 'text' && docType !== 'spreadsheet') return;
      this.retry = setInterval(() => {
        app.console.warn('folibar might be not initialized, retrying');
        this.ask();
      }, retryMs);
    };
    map.on('docloaded', ({ status }) => followDocument(status), signal);
    followDocument(map.docLoaded);
  }

  private ask(): void {
    this.map.sendVynCommand('.vyn:ToolbarMode?Mode:string=folibar_online.ui');
  }

  private onFolibar(id: string | undefined): void {
    clearInterval(this.retry);
    this.builder.windowId = id ?? null;
  }

  private onWiredialogUpdate({ jsontype, control }: WidgetChange): void {
    if (jsontype !== 'folibar' || !control) return;
    clearInterval(this.retry);
    // A list in which one is just choosing stays, and what the core says next comes after it.
    runWithoutPopups(() => this.renew(control));
  }

  private renew(control: WidgetNode): void {
    // The toolbar may have gone with its lists.
    if (!this.container.isConnected) return;
    const id = control.id ?? '';
    if (!findById(this.container, id))
      app.console.warn(`wiredialogupdate: not found control with id: "${id}"`);
    else if (replaceControl(this.container, control, this.builder)) {
      drawToolIcons(this.container);
      if (control.type === 'iconview') this.renewArrows(id);
      this.onChange();
    }
  }

  private renewArrows(id: string): void {
    this.arrows?.destroy();
    const list = findById(this.container, id);
    this.arrows = list && new ScrollArrows(list);
  }

  private onWiredialogAction({ jsontype, data }: WidgetChange): void {
    if (jsontype !== 'folibar' || !data) return;
    clearInterval(this.retry);
    runWithoutPopups(() => {
      this.builder.executeAction(this.container, data);
      this.onChange();
    });
  }
}
