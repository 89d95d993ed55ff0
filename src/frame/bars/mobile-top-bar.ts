/*
 * Builds the phones' top bar, answers its clicks and keeps its items in step with the map's
 * events. onAdd has to run first, as it sets the map and the bar that the other methods use. Which
 * panel is open is kept in `app.phonePanelShows`, outside this class, and togglePanel opens and
 * closes panels by it. In spreadsheets, undo and redo share their place with two formula buttons,
 * which come and go with the focus of the formula bar.
 */
import type { DocumentType } from '../../document/document-layer';
import { buttonOf, panelButtons, type PanelButton } from '../../dialogs/phone/opener';
import { createBar, type Bar, type BarClick, type BarItem } from '../../kit/toolbar';
import type { MapEvents } from '../../map/events';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { answerClick } from './item-clicks';
import { itemsThatShow } from './item-commands';

const blurDelayMs = 250;

/** The short bar at the top of phones: undoing, and what opens the panel. */
export class MobileTopBar implements Control {
  private map!: DocumentMap;
  /**
   * Stays unset when the page has no 'toolbar-up'. onAdd then returns before it registers any
   * listener, so no handler runs without a bar.
   */
  private bar!: Bar;

  constructor(private readonly docType: DocumentType) {}

  onAdd(map: DocumentMap): void {
    this.map = map;
    const place = document.getElementById('toolbar-up');
    if (!place) return;
    place.style.display = '';
    this.bar = createBar('actionbar', place, this.getToolItems(), {
      label: _('Document'),
      onClick: (event) => this.onClick(event),
    });
    map.on('updatepermission', ({ perm }) => this.onUpdatePermission(perm));
    map.on('commandstatechanged', (event) => this.onCommandStateChanged(event));
    map.on('formulabarfocus', () => this.showFormulaButtons(true));
    map.on('formulabarblur', () => this.hideFormulaButtonsSoon());
    // Acts only when writing has ended; the buttons are brought up by 'formulabarfocus'.
    map.on('cellwriting', ({ isWriting }) => isWriting || this.hideFormulaButtonsSoon());
  }

  // prettier-ignore
  private getToolItems(): BarItem[] {
    const { docType, map } = this;
    // Passed as a function, so the widget isn't made while the items are listed. Without a user
    // list, an empty element takes its place.
    const userList = (): HTMLElement => map.uiManager.userList?.createUserListWidget() ?? document.createElement('div');
    return [
      { type: 'button', id: 'undo', img: 'undo', hint: _VYN('.vyn:Undo'), vyn: '.vyn:Undo', disabled: true },
      { type: 'button', id: 'redo', img: 'redo', hint: _VYN('.vyn:Redo'), vyn: '.vyn:Redo', disabled: true },
      ...(docType === 'spreadsheet' ? formulaButtons() : []),
      { type: 'spacer' },
      { type: 'button', id: 'mobile_wizard', img: 'mobile_wizard', hint: _('Format'), disabled: true },
      { type: 'button', id: 'insertion_mobile_wizard', img: 'insertion_mobile_wizard', hint: _('Insert'), disabled: true },
      { type: 'button', id: 'comment_wizard', img: 'viewcomments', hint: _('Comments') },
      ...(docType === 'presentation' ? [slideShowButton()] : []),
      { type: 'drop', id: 'userlist', img: 'users', hint: _('Users'), html: userList, hidden: true },
    ];
  }

  // ---- The panel --------------------------------------------------------------------------------------------

  private onClick(event: BarClick): void {
    const { map } = this;
    const { target, item } = event;
    if (target in panelButtons) {
      if (target === 'comment_wizard') this.focusDocument();
      // answerClick isn't reached for the panel's buttons, so disabled ones have to be stopped
      // here.
      if (!item.disabled) this.togglePanel(target as PanelButton);
    } else if (target === 'acceptformula' || target === 'cancelformula') {
      // The focus goes to the document before the formula is accepted or cancelled.
      this.focusDocument();
      map.dispatch(target);
    } else if (target === 'userlist') {
      this.focusDocument();
      map.fire('openuserlist');
    } else answerClick(map, event);
  }

  /** The keyboard on the screen stays as it is. */
  private focusDocument(): void {
    if (!globalThis.ThisIsTheiOSApp) this.map.focus(this.map.canAcceptKeyboardInput());
  }

  private togglePanel(id: PanelButton): void {
    // At most one panel is open. With 'mobile_wizard' open, a tap on 'comment_wizard' closes the
    // first and opens the second, while another tap on 'mobile_wizard' only closes it and ends at
    // the return.
    const opened = buttonOf(app.phonePanelShows);
    if (opened) this.close(opened);
    if (opened === id) return;
    // Has to come after close, which clears this.
    app.phonePanelShows = panelButtons[id];
    this.open(id);
    this.bar.set(id, { checked: true });
  }

  private open(id: PanelButton): void {
    const { map } = this;
    if (id === 'mobile_wizard') {
      map.sendVynCommand('.vyn:SidebarShow');
      map.fire('showwizardsidebar', {});
    } else if (id === 'comment_wizard') map.comments?.openPanel();
    else if (map.menubar) map.fire('mobilewizard', { data: map.menubar.generateInsertMenuStructure() });
  }

  private close(id: PanelButton): void {
    const { map } = this;
    // Cleared before 'closemobilewizard' is fired, so its listeners no longer find a panel
    // recorded as open.
    app.phonePanelShows = undefined;
    if (id === 'mobile_wizard') map.sendVynCommand('.vyn:SidebarHide');
    map.fire('closemobilewizard');
    this.bar.uncheck(id);
  }

  // ---- States -----------------------------------------------------------------------------------------------

  /** Comments can be read by everybody. */
  private onUpdatePermission(permission: string): void {
    for (const id of ['mobile_wizard', 'insertion_mobile_wizard'])
      this.bar.set(id, { disabled: permission !== 'edit' });
    // They would hide the way out.
    if (permission !== 'edit') this.showFormulaButtons(false);
    // onCommandStateChanged ignores states while one may not edit, so those of undo and redo are
    // fetched again here, for when editing begins. Anything but 'enabled' or 'disabled' changes
    // nothing.
    const { stateChangeHandler: states } = this.map;
    for (const commandName of ['.vyn:Undo', '.vyn:Redo'])
      this.onCommandStateChanged({ commandName, state: String(states.getItemValue(commandName)) });
  }

  private onCommandStateChanged({ commandName, state }: MapEvents['commandstatechanged']): void {
    // 'true' and 'false' are passed over, so no command makes a button here look pressed;
    // togglePanel does that for the panel's buttons.
    if (!this.map.isPermissionEdit() || (state !== 'enabled' && state !== 'disabled')) return;
    for (const id of itemsThatShow(this.map, this.bar, commandName)) {
      if (state === 'disabled' && this.bar.get(id)?.checked) this.bar.uncheck(id);
      this.bar.set(id, { disabled: state === 'disabled' });
    }
  }

  /** While one writes a formula, its buttons take the place of those for undoing. */
  private showFormulaButtons(areShown: boolean): void {
    const { bar } = this;
    // Only spreadsheets have these buttons. Elsewhere, going on would hide undo and redo with
    // nothing in their place.
    if (!bar.get('acceptformula')) return;
    for (const id of ['undo', 'redo']) bar.set(id, { hidden: areShown });
    for (const id of ['acceptformula', 'cancelformula']) bar.set(id, { hidden: !areShown });
  }

  /** The tap that has taken the keyboard away may be one on these buttons, or on a cell for the formula. */
  private hideFormulaButtonsSoon(): void {
    // When the time is up, the map is asked afresh: a visible caret, a cell being written or a
    // focused formula bar keeps the buttons. Earlier timers aren't cancelled, as each one makes
    // this check for itself.
    setTimeout(() => {
      const { map } = this;
      const { ownCaret, sheets } = map.docLayer ?? {};
      const isWriting = ownCaret?.isVisible() || sheets?.isWriting || map.formulaBarHasFocus();
      if (!isWriting) this.showFormulaButtons(false);
    }, blurDelayMs);
  }
}

/**
 * Both start hidden and have no `vyn`, as onClick dispatches their ids itself.
 */
function formulaButtons(): BarItem[] {
  return [
    { type: 'button', id: 'acceptformula', img: 'ok', hint: _('Accept'), hidden: true },
    { type: 'button', id: 'cancelformula', img: 'cancel', hint: _('Cancel'), hidden: true },
  ];
}

/**
 * The id is a key of `actions`, which is how answerClick finds what to run, since the button has
 * no command of its own.
 */
function slideShowButton(): BarItem {
  const id = 'fullscreen-presentation';
  return { type: 'button', id, img: id, hint: _VYN('.vyn:FullScreen', 'presentation') };
}
