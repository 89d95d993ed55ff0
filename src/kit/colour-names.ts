/** The palette's rows and columns have names that one can make sense of by ear. */

export const grays = ['000000', '555555', '888888', 'BBBBBB', 'DDDDDD', 'EEEEEE', 'F7F7F7', 'FFFFFF'];

/** Full colours, tints from the lightest on, and shades. */
export const hues = [
  ['FF011B', 'FF9838', 'FFFD59', '01FD55', '00FFFE', '006CE7', '9B24F4', 'FF21F5'],
  ['FFEAEA', 'FCEFE1', 'FCF5E1', 'EBF7E7', 'E9F3F5', 'ECF4FC', 'EAE6F4', 'F5E7ED'],
  ['F4CCCC', 'FCE5CD', 'FFF2CC', 'D9EAD3', 'D0E0E3', 'CFE2F3', 'D9D1E9', 'EAD1DC'],
  ['EA9899', 'F9CB9C', 'FEE599', 'B6D7A8', 'A2C4C9', '9FC5E8', 'B4A7D6', 'D5A6BD'],
  ['E06666', 'F6B26B', 'FED966', '93C47D', '76A5AF', '6FA8DC', '8E7CC3', 'C27BA0'],
  ['CC0814', 'E69138', 'F1C232', '6AA84F', '45818E', '3D85C6', '674EA7', 'A54D79'],
  ['99050C', 'B45F17', 'BF901F', '37761D', '124F5C', '0A5394', '351C75', '741B47'],
];

/** The name of a colour in six capital digits; of one that the palette does not hold, its digits. */
export function nameColour(digits: string): string {
  if (digits === '') return _('No color');
  if (digits === '000000') return _('Black');
  if (digits === 'FFFFFF') return _('White');
  const gray = grays.indexOf(digits);
  if (gray !== -1) return _('Gray %0').replace('%0', String(gray));
  const row = hues.findIndex((colours) => colours.includes(digits));
  if (row === -1) return `#${digits}`;
  const names = [
    _('Red'),
    _('Orange'),
    _('Yellow'),
    _('Green'),
    _('Cyan'),
    _('Blue'),
    _('Purple'),
    _('Pink'),
  ];
  const hue = names[hues[row]!.indexOf(digits)]!;
  if (row === 0) return hue;
  const pattern = row <= 4 ? _('%0, light %1') : _('%0, dark %1');
  return pattern.replace('%0', hue).replace('%1', String(row <= 4 ? 5 - row : row - 4));
}
