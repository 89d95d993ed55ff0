/*
 * Builds number fields on top of the builder's base field, which adds the unit and reports
 * 'change'. The widgets here put in the starting number and, unless the caller passed `onValue`,
 * send the core a second message with the new number, named 'set' or 'value'.
 */
import type { BuildWidget } from '../builder';
import { numberIn, showNumber } from './spin-button';
import type { SpinFieldNode } from './spin-field';
import { numberWithoutUnit, unitOf } from '../labels';
import { nameField } from './field-name';

interface NumberNode extends SpinFieldNode {
  value?: number;
}

/** Its text holds the number together with its unit. */
export const spinfield: BuildWidget = (parent, node: SpinFieldNode, builder, onValue) => {
  const { container, spinfield } = builder.baseSpinField(parent, node, onValue);
  nameField(spinfield);
  showNumber(spinfield, numberWithoutUnit(node.text ?? node.children?.[0]?.text));
  if (!onValue)
    spinfield.addEventListener('change', () =>
      builder.callback('spinfield', 'set', container, numberIn(spinfield)),
    );
  return false;
};

export const metricfield: BuildWidget = (parent, node: NumberNode, builder, onValue) => {
  const { container, spinfield } = builder.baseSpinField(parent, node, onValue);
  nameField(spinfield);
  // A value of 0 is shown, as `??` leaves the field empty only where there is no value.
  showNumber(spinfield, String(node.value ?? ''));
  if (!onValue)
    spinfield.addEventListener('change', () =>
      builder.callback('spinfield', 'value', container, numberIn(spinfield)),
    );
  return false;
};

/** Tells its unit only in its text. */
export const formattedfield: BuildWidget = (parent, node: NumberNode, builder, onValue) => {
  // Must happen before the field is built, since the unit beside it is made from `node.unit`.
  if (!node.unit && node.text) node.unit = unitIn(node.text);
  return metricfield(parent, node, builder, onValue);
};

function unitIn(text: string): string {
  // "2.5 cm" has two parts and gives "cm"; "50%" has one and goes to `unitOf`.
  const parts = text.split(' ');
  return parts.length === 2 ? parts[1]! : unitOf(text);
}
