import { createBar, type Bar, type BarClick, type BarItem } from '../../kit/toolbar';
import { keyCodes } from '../../map/browser-keys';
import type { DocumentMap } from '../../map/map';
import type { Control } from '../frame-parts';
import { writeOn } from './write-on';

const functionCommand = '.vyn:FunctionDialog';

/** Above a spreadsheet: where the cell cursor is, the list of functions, and the line that shows what the cell holds. */
export class FormulaBar implements Control {
  private map!: DocumentMap;
  private bar!: Bar;
  private readonly addressField = createAddressField();
  /** Where the cell cursor is, whatever the user is typing. */
  private address = '';
  /** The key that went down in the field: one that was pressed elsewhere may be let go here. */
  private pressedKeyCode: number | undefined;

  onAdd(map: DocumentMap): void {
    this.map = map;
    const place = document.getElementById('formulabar');
    if (!place) return;
    this.create(place);
    place.style.display = '';
    map.on('updatepermission', () => this.updateDisabled());
    map.on('commandstatechanged', ({ commandName }) => {
      if (commandName === functionCommand) this.updateDisabled();
    });
    map.on('celladdress', ({ address }) => {
      this.address = address;
      if (!map.textInput.isPlaceless) this.showAddress();
    });
    map.on('userplace', () => this.showAddress());
  }

  private showAddress(): void {
    if (document.activeElement === this.addressField) return;
    // Where one sees no cell cursor, there is no address either.
    this.addressField.value = this.map.textInput.isPlaceless ? '' : this.address;
  }

  private create(place: HTMLElement): void {
    const { addressField } = this;
    this.bar = createBar('formulabar', place, getItems(addressField), {
      label: _('Formula bar'),
      onClick: (event) => this.onClick(event),
      hasScrollArrows: false,
    });
    // The core paints the line as wide as there is room, which other buttons may take.
    const line = place.querySelector('#tabulo-inputbar');
    if (line) new ResizeObserver(() => this.map.updateFormulaBar()).observe(line);
    addressField.addEventListener('mousedown', selectAtFirstPress);
    addressField.addEventListener('keydown', (event) => {
      const { keyCode, isComposing } = event;
      this.pressedKeyCode = isComposing ? undefined : keyCode;
      // It is answered when it is released.
      if (keyCode === keyCodes.ESCAPE) event.preventDefault();
    });
    addressField.addEventListener('keyup', this.onAddressInput);
    addressField.addEventListener('blur', () => this.showAddress());
    addressField.addEventListener('copy', (event) => {
      if (this.map.wopi.DisableCopy) event.preventDefault();
    });
  }

  private readonly onAddressInput = ({ keyCode }: KeyboardEvent): void => {
    const { map, addressField, pressedKeyCode } = this;
    this.pressedKeyCode = undefined;
    if (keyCode !== pressedKeyCode) return;
    if (keyCode === keyCodes.enter) {
      const { value } = addressField;
      // The core doesn't tell again of the cell that one is in.
      if (value.toUpperCase() === this.address) map.docLayer?.sheets?.cells.view.showCursor();
      map.focus();
      map.sendVynCommand('.vyn:GoToCell', { ToPoint: { type: 'string', value } });
    } else if (keyCode === keyCodes.ESCAPE) {
      map.sendVynCommand('.vyn:Cancel');
      map.focus();
    }
  };

  private onClick({ target, item }: BarClick): void {
    const { map } = this;
    writeOn(map, target);
    if (item.disabled || target !== 'functiondialog') return;
    const functions = mode.isMobile() && map.functionWizardData;
    if (functions) {
      map.fire('closemobilewizard');
      map.fire('mobilewizard', { data: functions });
    } else map.sendVynCommand(functionCommand);
  }

  private updateDisabled(): void {
    const { map, addressField, bar } = this;
    addressField.disabled = !map.isPermissionEdit();
    // Some cores have no list of functions.
    const hasFunctions = map.stateChangeHandler.getItemValue(functionCommand) !== 'disabled';
    bar.set('functiondialog', { disabled: addressField.disabled || !hasFunctions });
  }
}

function getItems(addressField: HTMLElement): BarItem[] {
  return [
    { type: 'html', id: 'left' },
    { type: 'html', id: 'address', html: addressField },
    { type: 'button', id: 'functiondialog', img: 'functiondialog', hint: _('Function Wizard') },
    { type: 'html', id: 'formula', html: createFormulaPlace() },
  ];
}

function createAddressField(): HTMLInputElement {
  const field = document.createElement('input');
  field.id = 'addressInput';
  field.type = 'text';
  field.ariaLabel = _('cell address');
  field.autocomplete = 'off';
  field.spellcheck = false;
  return field;
}

/** The core paints the line that comes in here. */
function createFormulaPlace(): HTMLElement {
  const wrapper = document.createElement('div');
  wrapper.id = 'tabulo-inputbar-wrapper';
  const holder = document.createElement('div');
  holder.id = 'tabulo-inputbar';
  wrapper.append(holder);
  return wrapper;
}

/** The first click selects the address, to be replaced by that of another cell. */
function selectAtFirstPress(event: MouseEvent): void {
  const field = event.currentTarget;
  if (!(field instanceof HTMLInputElement) || field === document.activeElement) return;
  event.preventDefault();
  field.focus();
  field.select();
}
