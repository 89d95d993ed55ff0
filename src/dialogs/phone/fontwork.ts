/*
 * Builds a frame with a toolbox that has one button for each shape name. The buttons are only
 * described here; the builder makes them from the tree.
 */
import type { BuildWidget } from '../builder';

const shapes = (
  'plain-text wave inflate stop curve-up curve-down triangle-up triangle-down fade-right fade-left fade-up fade-down ' +
  'slant-up slant-down fade-up-and-right fade-up-and-left chevron-up chevron-down arch-up-curve arch-down-curve ' +
  'arch-left-curve arch-right-curve circle-curve open-circle-curve arch-up-pour arch-down-pour arch-right-pour ' +
  'circle-pour open-circle-pour'
).split(' ');

/** The shapes that a text can be bent to. */
export const fontworkShapes: BuildWidget = (parent, _node, builder) => {
  const children = shapes.map((shape) => {
    // "wave" becomes ".vyn:FontworkShapeType.fontwork-wave", which is both the command and the key
    // for its label, so a changed name affects both.
    const command = `.vyn:FontworkShapeType.fontwork-${shape}`;
    return { type: 'toolitem', command, text: _VYN(command) };
  });
  const toolbox = { id: 'fontworkshape', type: 'toolbox', children };
  builder.buildTree(parent, [{ id: 'fontworkproperties', type: 'frame', children: [toolbox] }]);
  return false;
};
