import { type BuilderHost, type BuildWidget, WidgetBuilder, type WidgetTable } from '../../dialogs/builder';
import { buildTabs, type CreateTabClick } from '../../dialogs/widgets/tabs';
import type { DocumentMap } from '../../map/map';
import { absentCommands } from './absent-commands';
import { commandControls } from './controls/table';
import { listBox } from './controls/list-box';
import { menubarTool } from './controls/menubar-tool';

interface Options {
  map: DocumentMap;
  host?: BuilderHost;
  /** Ends when the toolbar goes. */
  signal: AbortSignal;
  createTabClick?: CreateTabClick;
}

/** Builds tools of two sizes. Most are icons alone; what the core does not have a plain button for is in `controls/`. */
export class FolibarBuilder extends WidgetBuilder {
  constructor({ createTabClick, signal, ...options }: Options) {
    super({ ...options, cssClass: 'folibar', labels: 'none', hasManyTools: true });
    Object.assign(this.widgets, widgets, {
      combobox: listBox(signal),
      listbox: listBox(signal),
      tabcontrol: ((parent, node, builder) =>
        buildTabs(parent, node, builder, {
          createTabClick,
          tooltip: tabHint(false),
        })) satisfies BuildWidget,
    });
    Object.assign(this.toolItems, commandControls);
    for (const command of absentCommands) this.toolItems[command] = nothing;
  }
}

/** What one more tap on the selected tab does. A mouse finds that out by itself, and has no use for the words. */
export function tabHint(isCollapsed: boolean): string {
  if (mode.isDesktop()) return '';
  return isCollapsed ? _('Tap to expand') : _('Tap to collapse');
}

const nothing: BuildWidget = () => false;

const bigTool: BuildWidget = (parent, node, builder) =>
  builder.withLabels('below', () => builder.widgets['toolitem']!(parent, node, builder));

/** A tool that has a row of a column to itself also has room for its label. */
const toolbox: BuildWidget = (parent, { enabled, children = [], parent: around }, builder) => {
  if (enabled === false) for (const child of children) child.enabled = false;
  if (children.length !== 1 || !around?.vertical) return true;
  builder.withLabels('beside', () => builder.build(parent, children));
  return false;
};

const widgets: WidgetTable = {
  toolbox,
  bigtoolitem: bigTool,
  menubartoolitem: menubarTool('beside'),
  bigmenubartoolitem: menubarTool('below'),
  pushbutton: nothing,
  spinfield: nothing,
  formattedfield: nothing,
  metricfield: nothing,
};
