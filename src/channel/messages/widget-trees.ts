import { readWidgets } from '../../base/read-widgets';
import type { WidgetChange, WidgetNode } from '../../dialogs/nodes';
import type { DocumentMap } from '../../map/map';
import type { IncomingMessage } from '../incoming-message';
import type { Socket } from '../socket';
import type { MessageHandler } from './message-handler';

/** Hands a widget tree, from the core or the page itself, to those who show trees of its kind. */
export const onWidgetTree: MessageHandler = (socket, payload, { callback }) => {
  const { map } = socket;
  const data = JSON.parse(payload) as WidgetChange;
  if (data.children && !Array.isArray(data.children)) {
    app.console.warn("_onWiredialogMsg: The children's data should be created of array type");
    return;
  }
  readWidgets(data);
  if (data.action && data.jsontype === 'folibar' && !map.uiManager.folibar) {
    // The core is ahead of us; by then the folibar is there.
    setTimeout(() => fireChange(socket, data), 1000);
    return;
  }
  if (fireChange(socket, data)) return;
  // On phones and tablets, one reads before one edits, and would sort and filter the table for everybody.
  if (data.jsontype === 'autofilter' && data.action !== 'close' && !map.isPermissionEdit()) return;
  if (data.type === 'messagebox') makeTextsFixed(data);
  const showTree = (): void =>
    mode.isMobile() ? showOnPhone(map, data, callback) : show(map, data, callback);
  if (data.action) socket.widgetNews.close(data.id, showTree);
  else socket.widgetNews.tell(data.id, undefined, showTree);
};

/** Whether the tree only changes something that is already shown. */
function fireChange({ map, widgetNews }: Socket, data: WidgetChange): boolean {
  const { action, id, control } = data;
  if (action === 'update') widgetNews.tell(id, control?.id, () => map.fire('wiredialogupdate', { data }));
  else if (action === 'action')
    widgetNews.tell(id, data.data?.control_id, () => map.fire('wiredialogaction', { data }));
  else return false;
  return true;
}

/** A message box shows its texts; it does not offer them for editing. */
function makeTextsFixed(node: WidgetNode): void {
  if (node.type === 'multilineedit') node.type = 'fixedtext';
  else for (const child of node.children ?? []) makeTextsFixed(child);
}

function showOnPhone(map: DocumentMap, data: WidgetNode, callback: IncomingMessage['callback']): void {
  if (data.type === 'borderwindow') return;
  if (data.enabled || data.type === 'modalpopup' || data.type === 'snackbar')
    map.fire('mobilewizard', { data, callback });
  else map.fire('closemobilewizard', { windowId: data.id ?? '', jsontype: data.jsontype });
}

function show(map: DocumentMap, data: WidgetNode, callback: IncomingMessage['callback']): void {
  switch (data.jsontype) {
    case 'autofilter':
      map.fire('autofilterdropdown', data);
      break;
    case 'dialog':
      map.fire('wiredialog', { data, callback });
      break;
    case 'sidebar':
      map.fire('sidebar', { data });
      break;
    case 'folibar': {
      const control = data.children?.find((child) => child.type === 'control');
      if (control) map.fire('folibar', Object.assign(control, { id: data.id }));
      break;
    }
  }
}
