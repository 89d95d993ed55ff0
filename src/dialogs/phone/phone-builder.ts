import { WidgetBuilder, type BuilderOptions, type Nodes, type OnValue } from '../builder';
import { isUnseen, parentize, type WidgetNode } from '../nodes';
import type { SpinField, SpinFieldNode } from '../widgets/spin-field';
import { setHidden } from '../visibility';
import { unfold } from './layout';
import { phoneSpinField } from './spin-field';
import { phoneToolItems, phoneWidgets } from './table';

/**
 * The builder for narrow screens: widgets stand below one another, and what holds many of them is a row that opens them
 * as the next level.
 */
export class PhoneBuilder extends WidgetBuilder {
  constructor(options: Omit<BuilderOptions, 'cssClass' | 'labels'>) {
    super({ ...options, cssClass: 'mobile-wizard' });
    Object.assign(this.widgets, phoneWidgets);
    Object.assign(this.toolItems, phoneToolItems);
  }

  /** The page that shows them is element enough. */
  override buildTree(parent: HTMLElement, nodes: Nodes): void {
    this.build(parent, nodes);
  }

  protected override buildNodes(parent: HTMLElement, nodes: Nodes): void {
    for (const node of nodes) {
      if (isUnwanted(node)) continue;
      parentize(node);
      const box = this.createBox(parent, node);
      // What is inside needs no name of its own then.
      const isNamed = box !== parent && box.id === node.id;
      this.buildOne(box, isNamed ? { ...node, id: undefined } : node);
      this.setupResponses(parent, node);
    }
  }

  private buildOne(box: HTMLElement, node: WidgetNode): void {
    const panels = countVisiblePanels(node);
    const widget = this.widgets[panels === 1 ? 'singlepanel' : panels === 2 ? 'paneltabs' : ''];
    if (widget) widget(box, { ...node, children: node.children?.map(unfold) }, this);
    else if (this.buildWidget(box, recoloured(node))) this.buildNodes(box, node.children ?? []);
  }

  /** Only what has a name, by which the core changes it, gets an element of its own around its widgets. */
  private createBox(parent: HTMLElement, node: WidgetNode): HTMLElement {
    const { id, dialogid, type = '' } = node;
    const name = dialogid || (holders.has(type) && id);
    if (!name) return parent;
    const box = this.append(parent, 'div');
    box.id = name;
    box.classList.toggle('hidden', name === id && isUnseen(node));
    return box;
  }

  /** The way back takes the place of the buttons that only close the dialog. */
  protected override setupResponse(button: HTMLElement, response: number | string): void {
    const isWayBack = button.id === 'help' || ['-11', '7', '0'].includes(String(response));
    if (isWayBack) setHidden(button, true);
    else super.setupResponse(button, response);
  }

  override baseSpinField(parent: HTMLElement, node: SpinFieldNode, onValue?: OnValue): SpinField {
    return phoneSpinField(parent, node, this, onValue);
  }
}

const holders = new Set(
  (
    'container dialog messagebox modelessdialog modalpopup window control tabpage alignment borderwindow deck ' +
    'scrollwindow'
  ).split(' '),
);

/** One panel needs no title, and two are tabs. */
export function countVisiblePanels({ type, children = [] }: WidgetNode): number {
  // Dialogs have none, and other widgets must not be lost beside them.
  if (type === 'dialog' || !children.every((child) => child.type === 'panel')) return 0;
  return children.filter(({ hidden }) => !hidden).length;
}

function isUnwanted({ type = '', id = '', visible, command }: WidgetNode): boolean {
  if (type === 'checkbox' || type === 'radiobutton') return !id;
  if (type === 'deck') return visible === false;
  if (type === 'toolitem') return command === 'sidebargradient';
  // The fields that they belong to have labels of their own.
  return type === 'fixedtext' && ['radiusglow', 'radiussoftedge'].includes(id);
}

const colourMenus = 'fillgrad1 fillgrad2 fillattr fillattr2 fillattr3 LB_SHADOW_COLOR LB_GLOW_COLOR'.split(
  ' ',
);

/** These menus of the core's hold colours, which we offer ourselves. */
function recoloured(node: WidgetNode): WidgetNode {
  if (node.type === 'menubutton' && colourMenus.includes(node.id ?? '')) {
    node.type = 'colorlistbox';
    if (node.id === 'LB_GLOW_COLOR') node.command = '.vyn:GlowColor';
  }
  return node;
}
