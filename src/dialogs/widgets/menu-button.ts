/*
 * Builds a button that opens a menu. One of our own menus opens right here and sends its commands
 * to the map; for the others, the button only tells the core that it was clicked.
 */
import { builtInMenu } from './built-in-menus';
import type { BuildWidget } from '../builder';
import type { WidgetNode } from '../nodes';
import { createEntryImage } from './icons';
import { buildToolButton } from './tool-button';
import { openToolMenu } from './tool-menu';

/** Its id may name one of our own menus behind a colon. All others are the core's. */
export const menubutton: BuildWidget = (parent, node: WidgetNode & { image?: string }, builder) => {
  // An id like `a:b` gives `a` and the menu `b`; without a colon, `menuName` is undefined.
  const [id, menuName] = node.id?.split(':') ?? [];
  // Whatever is built from the node then gets the id without the menu's name.
  node.id = id;
  const menu = menuName === undefined ? undefined : builtInMenu(menuName);
  if (menu) {
    // Its icon has the name of the menu.
    node.command ??= menuName;
    const { face } = builder.withLabels('below', () =>
      buildToolButton(parent, node, builder, {
        hasDropdownArrow: true,
        // `face` is set by the time anybody can click.
        onClick: () =>
          openToolMenu(builder.map, face, menu, (command) => builder.map.sendVynCommand(command)),
      }),
    );
    face.ariaHasPopup = 'menu';
    return false;
  }
  // Also reached when no menu has the given name.
  if (!node.text) return false;
  const button = builder.append(parent, 'button', 'menubutton');
  button.type = 'button';
  if (id) button.id = id;
  button.disabled = node.enabled === false;
  button.ariaHasPopup = 'dialog';
  if (node.image) button.append(createEntryImage(node.image));
  builder.append(button, 'span').textContent = node.text;
  builder.append(button, 'i', 'arrow');
  button.addEventListener('click', () => builder.callback('menubutton', 'toggle', button));
  return false;
};
