import { imageAddress } from '../../base/resource-address';
import { createIcon, drawIcon, hasDrawing } from '../../kit/icon';
import { enableTooltip } from '../../kit/tooltip';
import type { WidgetBuilder } from '../builder';
import { followCommandState } from '../command-states';
import type { WidgetNode } from '../nodes';
import { cleanLabel } from '../labels';
import { iconAddress, iconName } from './icons';

export interface ToolButtonNode extends WidgetNode {
  /** It belongs to the page that embeds the editor, which is told of clicks. */
  postmessage?: boolean;
  /** The address of an icon in place of the command's. */
  icon?: string;
  /** The same for buttons that are not for an office command. */
  image?: string;
  selected?: boolean;
  /** An arrow beside it opens a menu of the core's. */
  dropdown?: boolean;
}

export interface ToolButton {
  /** Carries the id, and the classes that tell the state. */
  container: HTMLElement;
  /** What the keyboard gets to. */
  face: HTMLButtonElement;
  /** The icon, or the label of a button without one. */
  button: HTMLElement;
  label?: HTMLElement;
  arrow?: HTMLElement;
}

export interface ToolButtonOptions {
  /** The whole button opens something. */
  hasDropdownArrow?: boolean;
  /** What a click does in place of what the node says. */
  onClick?(): void;
  /** It works even while the core says that its command doesn't. */
  isAlwaysReady?: boolean;
}

const clipboardCommands = ['.vyn:Paste', '.vyn:Cut', '.vyn:Copy'];

/** A button for an office command, or for something that the page does itself. */
export function buildToolButton(
  parent: HTMLElement,
  node: ToolButtonNode,
  builder: WidgetBuilder,
  { hasDropdownArrow = false, onClick, isAlwaysReady = false }: ToolButtonOptions = {},
): ToolButton {
  const { map, callback } = builder;
  const { command = '' } = node;
  const isOffice = command.includes('.vyn:');
  const hasDropdown = !hasDropdownArrow && node.dropdown === true;
  const holder = clipboardCommands.includes(command) ? builder.append(parent, 'a') : parent;
  const classes = `vyntoolbutton ${builder.cssClass} ui-content vynspan`;
  const container = builder.createIdentifiable('div', classes, holder, node);
  const face = builder.append(container, 'button', 'vynface');
  face.type = 'button';
  face.ariaLabel = cleanLabel(node.text) || _VYN(command);
  // Whatever returns the focus here only knows the container.
  container.focus = (focusOptions) => face.focus(focusOptions);
  const result: ToolButton = { container, face, button: face };

  if (command || node.postmessage) {
    setId(container, node, builder, isOffice);
    result.button = createToolIcon(face, node, builder, isOffice);
    result.label = showLabel(container, face, node, builder);
  } else result.button = result.label = addLabel(face, node, builder);
  container.classList.toggle('has-dropdown', hasDropdownArrow || hasDropdown);
  if (hasDropdownArrow) result.arrow = builder.append(face, 'i', 'vynarrow');
  else if (hasDropdown) result.arrow = addDropdown(parent, result, node, builder);

  // The core does not know what the clipboard of the user's computer holds.
  const isPaste = command === '.vyn:Paste';
  if (command && !isPaste) followCommandState(map, command, container, (state) => showState(result, state));
  // This holds until the command's state changes.
  if (node.enabled === false) setDisabled(container, true);
  if (node.selected === true) setSelected(result, true);

  container.addEventListener('click', (event) => {
    event.preventDefault();
    event.stopPropagation();
    if (container.classList.contains('disabled') && !isAlwaysReady) return;
    if (onClick) onClick();
    else if (node.postmessage)
      map.fire('postMessage', { msgId: 'Clicked_Button', args: { Id: container.id } });
    else if (isOffice && !hasDropdown) callback('toolbutton', 'click', result.button, command);
    else if (!command) callback('toolbutton', 'click', result.button);
    else callback('toolbox', 'click', parent, command);
  });
  map.hideRestrictedItems(node, container);
  return result;
}

/** The node gets the same id, by which updates find the button. */
function setId(
  container: HTMLElement,
  node: ToolButtonNode,
  builder: WidgetBuilder,
  isOffice: boolean,
): void {
  const { command = '' } = node;
  const id = isOffice ? encodeURIComponent(command.slice('.vyn:'.length)) : node.id || node.text || command;
  container.className += ` vyn${id}`;
  node.id = container.id = isOffice ? builder.makeIdUnique(id) : id;
}

function createToolIcon(
  face: HTMLElement,
  node: ToolButtonNode,
  builder: WidgetBuilder,
  isOffice: boolean,
): HTMLElement {
  const name = iconName(node.command ?? '');
  const ownAddress = (!isOffice && node.image) || node.icon;
  const address = ownAddress || (hasDrawing(name) ? undefined : iconAddress(node.command));
  const icon = createIcon(undefined, address);
  icon.className += ` ui-content vynbutton ${builder.cssClass}`;
  icon.id = `${node.id}img`;
  icon.draggable = false;
  if (icon instanceof HTMLImageElement)
    icon.addEventListener('error', () => (icon.src = imageAddress('lc_unknown.svg')), { once: true });
  else if (builder.hasManyTools) icon.dataset.icon = name;
  else drawIcon(icon, name);
  face.append(icon);
  return icon;
}

function showLabel(
  container: HTMLElement,
  face: HTMLElement,
  node: ToolButtonNode,
  builder: WidgetBuilder,
): HTMLElement | undefined {
  const { labels } = builder;
  container.classList.add(labels === 'below' ? 'has-label' : 'no-label');
  container.classList.toggle('inline', labels === 'beside');
  if (labels !== 'none') return addLabel(face, node, builder);
  face.title = node.text ?? '';
  if (!builder.hasManyTools) enableTooltip(container);
  return undefined;
}

function addLabel(face: HTMLElement, node: ToolButtonNode, builder: WidgetBuilder): HTMLElement {
  const label = builder.append(face, 'span', 'ui-content vynlabel');
  label.textContent = cleanLabel(node.text);
  return label;
}

function showState(button: ToolButton, state: unknown): void {
  setSelected(button, state === 'true');
  setDisabled(button.container, state === 'disabled');
  // Only what can be switched on and off is said to be off.
  if (state !== 'true' && state !== 'false') button.face.ariaPressed = null;
}

function setSelected({ container, face, button }: ToolButton, isSelected: boolean): void {
  container.classList.toggle('selected', isSelected);
  button.classList.toggle('selected', isSelected);
  face.ariaPressed = String(isSelected);
}

export function setDisabled(container: HTMLElement, isDisabled: boolean): void {
  container.classList.toggle('disabled', isDisabled);
  for (const part of container.querySelectorAll('button')) part.ariaDisabled = isDisabled ? 'true' : null;
}

/** The arrow opens the core's menu and closes it again. The class tells which, as the menu may also close by itself. */
function addDropdown(
  toolbox: HTMLElement,
  { container, face }: ToolButton,
  { command }: ToolButtonNode,
  builder: WidgetBuilder,
): HTMLElement {
  const background = builder.append(container, 'button', 'arrowbackground');
  background.type = 'button';
  background.ariaLabel = face.ariaLabel;
  background.ariaHasPopup = 'dialog';
  background.addEventListener('click', (event) => {
    if (container.classList.contains('disabled')) return;
    event.stopPropagation();
    const isOpen = container.classList.toggle('menu-opened');
    if (isOpen && builder.host?.awaitMenu?.(command ?? '') === false) return;
    builder.callback('toolbox', isOpen ? 'openmenu' : 'closemenu', toolbox, command);
  });
  return builder.append(background, 'i', 'vynarrow');
}

/** For tools that are about to be seen, where there are many. */
export function drawToolIcons(tools: Element): void {
  for (const icon of tools.querySelectorAll<HTMLElement>('[data-icon]')) {
    drawIcon(icon, icon.dataset.icon!);
    delete icon.dataset.icon;
  }
}
