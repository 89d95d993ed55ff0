import { removeAccessKey } from '../base/command-labels';
import type { WidgetNode } from './nodes';

/** Texts of widgets, as they are shown. */

/** A label without the mark of its access key and without a final "...". */
export function cleanLabel(text: string | null | undefined): string {
  return removeAccessKey(text ?? '').replace(/\.\.\.$/, '');
}

/** "12.5 cm" gives "cm". */
export function unitOf(text: string | null | undefined): string {
  return (text ?? '').replaceAll(/[\d.,-]/g, '').trim();
}

/** "12.5 cm" gives "12.5", and so does "12,5 cm", as most languages write it. */
export function numberWithoutUnit(text: string | null | undefined): string {
  const [number] = /-?[\d.,]*\d/.exec((text ?? '').replaceAll(/\s/g, '')) ?? [''];
  const separator = /[.,](?=\d*$)/.exec(number)?.[0];
  // A sign that stands there more than once only groups the digits.
  if (!separator || number.split(separator).length > 2) return number.replaceAll(/[.,]/g, '');
  const at = number.lastIndexOf(separator);
  return `${number.slice(0, at).replaceAll(/[.,]/g, '')}.${number.slice(at + 1)}`;
}

const unitSigns: Record<string, string> = { inch: '"', percent: '%', degree: '°' };

export function signOfUnit(unit: string): string {
  return Object.hasOwn(unitSigns, unit) ? unitSigns[unit]! : unit;
}

export function ownTitle(id: string | undefined): string | undefined {
  switch (id) {
    case 'fillgrad1':
      return _('From');
    case 'fillgrad2':
      return _('To');
    case 'LB_SHADOW_COLOR':
      return _('Color');
    default:
      return undefined;
  }
}

/** What the push button with this id shows whatever the core calls it. */
export function ownButtonText(id: string | undefined): string {
  return id === 'validref' ? _('Select range') : '';
}

export function nameGradientStyle(style: string): string {
  switch (style) {
    case 'NONE':
      return _('None');
    case 'SOLID':
      return _('Solid');
    case 'LINEAR':
      return _('Linear');
    case 'AXIAL':
      return _('Axial');
    case 'RADIAL':
      return _('Radial');
    case 'ELLIPTICAL':
      return _('Ellipsoid');
    case 'SQUARE':
      return _('Quadratic');
    case 'RECT':
      return _('Square');
    case 'MAKE_FIXED_SIZE':
      return _('Fixed size');
    default:
      return '';
  }
}

const boxNames: Record<string, () => string> = {
  '.vyn:CharFontName': () => _('Font Name'),
  '.vyn:FontHeight': () => _('Font Size'),
  '.vyn:StyleApply': () => _('Style'),
};

/** The boxes for fonts and styles come without a label. */
export function nameComboBox(node: WidgetNode): void {
  const command = node.command ?? '';
  if (Object.hasOwn(boxNames, command)) node.text = boxNames[command]!();
}
