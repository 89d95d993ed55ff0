import type { WidgetCallback } from '../channel/incoming-message';
import { tellLoss, tellMoved } from '../channel/notices';
import type { WidgetNode } from '../dialogs/nodes';
import type { DocumentMap } from '../map/map';

const dialogId = 'DocumentRepairDialog';
const listId = 'versions';

interface Action {
  index: number;
  comment?: string;
  userName?: string;
  viewId?: string | number;
  dateTime?: string;
}

interface History {
  Undo?: { actions?: Action[] };
  Redo?: { actions?: Action[] };
}

interface Entry {
  type: 'Undo' | 'Redo';
  action: Action;
}

/** Gets the core's next answer, if that is about an entry that one has chosen. */
let onNews: ((now: History) => void) | undefined;

/** Lists what was done to the document, and takes back all up to the entry that one chooses. */
export function showDocumentRepair(map: DocumentMap, history: History): void {
  if (onNews) {
    onNews(history);
    return;
  }
  if (document.getElementById(listId)) return;
  const entries = (['Redo', 'Undo'] as const).flatMap((type) =>
    listActions(history, type).map((action): Entry => ({ type, action })),
  );
  let selected: Entry | undefined;

  const life = new AbortController();
  const close = (): void => {
    life.abort();
    const data = { action: 'close', id: dialogId, jsontype: 'dialog' };
    if (mode.isMobile()) map.fire('closemobilewizard', { windowId: dialogId });
    else map.fire('wiredialog', { data });
  };
  // The core counts anew once it is back.
  map.on('docloaded', ({ status }) => status || close(), life.signal);
  const callback: WidgetCallback = (objectType, _eventType, object, row) => {
    if (objectType === 'treeview') {
      selected = entries[Number(row)];
      return;
    }
    close();
    if (objectType === 'responsebutton' && object?.id === 'ok' && selected) repair(map, selected, history);
  };
  map.fire(mode.isMobile() ? 'mobilewizard' : 'wiredialog', { data: createTree(map, entries), callback });
}

/** The core counts from the last change, and there may have been others since it has told the list. So it is asked once more. */
function repair(map: DocumentMap, { type, action }: Entry, before: History): void {
  const waiting = new AbortController();
  const end = (): void => {
    waiting.abort();
    onNews = undefined;
  };
  onNews = (now) => {
    end();
    const same = findAgain(action, listActions(before, type), listActions(now, type));
    if (!same) tellMoved(map);
    else
      map.sendVynCommand(`.vyn:${type}`, {
        Repair: { type: 'boolean', value: true },
        [type]: { type: 'unsigned short', value: Number(same.index) + 1 },
      });
  };
  const onLoss = (): void => {
    end();
    tellLoss(map);
  };
  map.on('docloaded', ({ status }) => status || onLoss(), waiting.signal);
  map.on('unload', end, waiting.signal);
  app.socket?.sendMessage('commandvalues command=.vyn:DocumentRepair');
}

function listActions(history: History, type: Entry['type']): Action[] {
  return history[type]?.actions ?? [];
}

function findAgain(action: Action, before: Action[], now: Action[]): Action | undefined {
  const isSame = ({ comment, dateTime }: Action): boolean =>
    comment === action.comment && dateTime === action.dateTime;
  const isOnlyOne = before.filter(isSame).length === 1;
  // Those that look alike are told apart by their places, from the oldest on.
  const placeIn = (list: Action[], { index }: Action): number => list.length - Number(index);
  // What looks like it and has come since is newer, so it stands before it.
  return now.findLast(
    (other) => isSame(other) && (isOnlyOne || placeIn(now, other) === placeIn(before, action)),
  );
}

function createTree(map: DocumentMap, entries: Entry[]): WidgetNode {
  const title = _('Repair Document');
  const buttons = [
    { id: 'cancel', type: 'pushbutton', text: _('~Cancel'), enabled: true },
    { id: 'ok', type: 'pushbutton', text: _('~Ok'), has_default: true, enabled: true },
  ];
  const actionArea = {
    id: '',
    type: 'buttonbox',
    text: '',
    layoutstyle: 'end',
    enabled: true,
    children: buttons,
  };
  return {
    id: dialogId,
    dialogid: dialogId,
    type: 'dialog',
    jsontype: 'dialog',
    text: title,
    title,
    enabled: true,
    responses: [
      { id: 'ok', response: 1 },
      { id: 'cancel', response: 0 },
    ],
    children: [
      {
        id: 'dialog-vbox1',
        type: 'container',
        text: '',
        vertical: true,
        enabled: true,
        children: [
          entries.length > 0 ? createList(map, entries) : createNotice(),
          {
            id: 'dialog-action_area1',
            type: 'container',
            text: '',
            vertical: true,
            enabled: true,
            children: [actionArea],
          },
        ],
      },
    ],
  };
}

function createNotice(): WidgetNode {
  return {
    id: listId,
    type: 'fixedtext',
    text: _("You haven't done anything to rollback yet..."),
    enabled: true,
  };
}

/** Rows have numbers of their own: the core counts both lists from 0. */
function createList({ docLayer: layer }: DocumentMap, entries: Entry[]): WidgetNode {
  return {
    id: listId,
    type: 'treelistbox',
    text: '',
    enabled: true,
    headers: [_('Type'), _('What?'), _('Who?'), _('When?')].map((text) => ({ text })),
    entries: entries.map(({ type, action }, row) => {
      const { comment = '', userName = '', viewId, dateTime = '' } = action;
      const who = Number(viewId) === layer?.viewId ? _('You') : userName;
      const columns = [_(type), comment, who, dateTime].map((text) => ({ text }));
      return { text: comment, columns, row };
    }),
  };
}
