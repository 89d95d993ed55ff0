import type { WidgetNode } from '../../dialogs/nodes';
import { drawToolIcons } from '../../dialogs/widgets/tool-button';
import type { HostButton } from '../../frame/host-buttons';
import { isPicture } from '../../frame/host-buttons';
import type { DocumentMap } from '../../map/map';
import type { FolibarBuilder } from './folibar-builder';
import { shortcutsOf } from './tabs/tabs';

/** What one reaches from every tab: saving, and the buttons of the page that embeds the editor. */
export class ShortcutsBar {
  readonly element = document.createElement('div');
  /** By the ids that the host page knows them by; those of the buttons may be others. */
  private readonly cells = new Map<string, HTMLElement>();

  constructor(
    map: DocumentMap,
    private readonly builder: FolibarBuilder,
  ) {
    this.element.id = 'shortcutstoolbox';
    this.element.className = 'folibar-shortcuts-bar';
    for (const item of shortcutsOf(map)) if (item) this.add(item);
  }

  insert({ id, label, hint, imgurl, vynCommand }: HostButton): void {
    if (this.cells.has(id)) return;
    this.add({
      id,
      type: 'toolitem',
      text: label || (hint ? _(hint) : ' '),
      icon: isPicture(imgurl) ? imgurl : undefined,
      command: vynCommand && (vynCommand.includes('.vyn:') ? vynCommand : `.vyn:${vynCommand}`),
      postmessage: !vynCommand,
    });
  }

  private add(node: WidgetNode): void {
    const cell = document.createElement('div');
    this.cells.set(node.id ?? '', cell);
    this.element.append(cell);
    this.builder.build(cell, [node]);
    drawToolIcons(cell);
  }

  show(id: string, isShown: boolean): void {
    const cell = this.cells.get(id);
    if (cell) cell.hidden = !isShown;
  }
}
