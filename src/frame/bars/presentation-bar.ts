/*
 * Builds the bar with the buttons for slides or pages and keeps them in step with the map. onAdd
 * creates the bar and subscribes to the map's events; from then on, permission and command states
 * decide what is enabled, while the host's properties and the type of document decide whether the
 * slide show is offered. Clicks are passed on to runAction. The last state of each command is read
 * from the map's state handler, so a change of permission needs no new message.
 */
import { createBar, type Bar, type BarClick, type BarItem } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import { isAtSmallSlides } from '../../map/control-focus';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { runAction } from '../page-actions';
import { slideCommands } from '../../slides/slide-commands';
import { writeOn } from './write-on';

/** The bar below the small slides. It adds, copies and deletes slides, or pages of a drawing, and starts the show. */
export class PresentationBar implements Control {
  private map!: DocumentMap;
  private bar!: Bar;

  onAdd(map: DocumentMap): void {
    this.map = map;
    const place = document.getElementById('presentation-toolbar');
    if (!place) return;
    this.bar = createBar('presentation-toolbar', place, this.getItems(), {
      label: this.isDrawing ? _('Pages') : _('Slides'),
      hasScrollArrows: false,
      onClick: (event) => this.onClick(event),
    });
    // The host's properties may come before or after the document, so both events work out the
    // button anew.
    map.on('wopiprops', () => this.showSlideShow());
    map.on('doclayerinit', () => {
      this.showSlideShow();
      place.style.display = '';
    });
    map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm));
    map.on('commandstatechanged', (event) => this.onCommandStateChanged(event));
  }

  /**
   * Asked while the bar is being built, so the map must know the type of document before onAdd.
   * Label and hints are not made again later.
   */
  private get isDrawing(): boolean {
    return this.map.getDocType() === 'drawing';
  }

  /**
   * The buttons for slides start disabled and the slide show hidden, until the events say
   * otherwise.
   */
  private getItems(): BarItem[] {
    const { isDrawing } = this;
    return [
      { type: 'html', id: 'left' },
      {
        type: 'button',
        id: 'presentation',
        img: 'presentation',
        hint: isDrawing ? '' : _('Fullscreen presentation'),
        hidden: true,
        disabled: isDrawing,
      },
      { type: 'break', id: 'presentationbreak', hidden: true },
      ...slideCommands.map(({ id, slide, page }): BarItem => ({
        type: 'button',
        id,
        img: id,
        hint: _VYN(isDrawing ? page : slide, 'presentation', true),
        disabled: true,
      })),
      { type: 'html', id: 'right' },
    ];
  }

  /** Not where the host page keeps the document from leaving the editor. */
  private showSlideShow(): void {
    const { map, bar } = this;
    const isShown = !map.wopi.HideExportOption && !this.isDrawing;
    // The line goes with its button, or it would stand there alone.
    for (const id of ['presentation', 'presentationbreak']) bar.set(id, { hidden: !isShown });
  }

  private onUpdatePermission(permission: string): void {
    const { stateChangeHandler: states } = this.map;
    // A button needs both the permission to edit and the state "enabled"; a command with no state
    // yet stays disabled. `page` is the command's name in presentations, too.
    for (const { id, page } of slideCommands)
      this.bar.set(id, { disabled: permission !== 'edit' || states.getItemValue(page) !== 'enabled' });
  }

  private onCommandStateChanged({ commandName, state }: MapEvents['commandstatechanged']): void {
    // Other states, such as "true", do not say whether the command can be used. What comes while
    // one may not edit is made up for in onUpdatePermission.
    if (!this.map.isPermissionEdit() || (state !== 'enabled' && state !== 'disabled')) return;
    const command = slideCommands.find(({ page }) => page === commandName);
    if (command) this.bar.set(command.id, { disabled: state === 'disabled' });
  }

  private onClick({ target, item }: BarClick): void {
    const { map } = this;
    // With the keyboard, one may want to press the same button again, so it keeps the focus.
    const isFromKeyboard = document.activeElement === this.bar.elementOf(target);
    if (!isAtSmallSlides()) writeOn(map, target);
    // Clicks on disabled buttons arrive here as well; they get as far as writeOn, but start
    // nothing.
    if (item.disabled) return;
    runAction(map, { id: target === 'presentation' ? 'fullscreen-presentation' : target });
    // Deleting asks in a dialog and the show fills the screen, so taking the focus back would pull
    // it away from them.
    if (isFromKeyboard && target !== 'deletepage' && target !== 'presentation')
      this.bar.elementOf(target)?.focus();
  }
}
