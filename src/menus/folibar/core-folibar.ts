import { replaceControl } from '../../dialogs/replace-control';
import { findById } from '../../dialogs/element-index';
import type { WidgetChange } from '../../dialogs/nodes';
import { drawToolIcons } from '../../dialogs/widgets/tool-button';
import type { DocumentType } from '../../document/document-layer';
import { ScrollArrows } from '../../kit/scroll-arrows';
import type { DocumentMap } from '../../map/map';
import type { FolibarBuilder } from './folibar-builder';

const retryMs = 3000;

/** The core has such a toolbar, too. Ours stays, but some of its lists come from there, such as the styles. */
export class CoreFolibar {
  /** Over the list of styles. */
  private arrows: ScrollArrows | undefined;
  private retry: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly map: DocumentMap,
    private readonly builder: FolibarBuilder,
    private readonly container: HTMLElement,
  ) {}

  follow(docType: DocumentType, signal: AbortSignal): void {
    const { map } = this;
    map.on('folibar', ({ id }) => this.onFolibar(id), signal);
    map.on('wiredialogupdate', ({ data }) => this.onWiredialogUpdate(data), signal);
    map.on('wiredialogaction', ({ data }) => this.onWiredialogAction(data), signal);
    signal.addEventListener('abort', () => {
      clearTimeout(this.retry);
      this.arrows?.destroy();
      map.isFolibarLoadedOnCore = false;
    });
    // The document is still being set up.
    queueMicrotask(() => {
      if (signal.aborted) return;
      this.ask();
      if (docType === 'text' || docType === 'spreadsheet') this.askAgain();
    });
  }

  private ask(): void {
    this.map.sendVynCommand('.vyn:ToolbarMode?Mode:string=folibar_online.ui');
  }

  private askAgain(): void {
    this.retry = setTimeout(() => {
      if (this.map.isFolibarLoadedOnCore) return;
      // Without a connection, there is nobody to ask.
      if (this.map.docLoaded) {
        app.console.warn('folibar might be not initialized, retrying');
        this.ask();
      }
      this.askAgain();
    }, retryMs);
  }

  private onFolibar(id: string | undefined): void {
    this.map.isFolibarLoadedOnCore = true;
    this.builder.setWindowId(id ?? null);
  }

  private onWiredialogUpdate({ jsontype, control }: WidgetChange): void {
    if (jsontype !== 'folibar' || !control) return;
    this.map.isFolibarLoadedOnCore = true;
    const id = control.id ?? '';
    if (!findById(this.container, id))
      app.console.warn(`wiredialogupdate: not found control with id: "${id}"`);
    else if (replaceControl(this.container, control, this.builder)) {
      drawToolIcons(this.container);
      if (control.type === 'iconview') this.renewArrows(id);
    }
  }

  private renewArrows(id: string): void {
    this.arrows?.destroy();
    const list = findById(this.container, id);
    this.arrows = list && new ScrollArrows(list);
  }

  private onWiredialogAction({ jsontype, data }: WidgetChange): void {
    if (jsontype !== 'folibar' || !data) return;
    this.map.isFolibarLoadedOnCore = true;
    this.builder.executeAction(this.container, data);
  }
}
