import type { WidgetNode } from '../../../dialogs/nodes';
import { cleanLabel } from '../../../dialogs/labels';
import type { DocumentType } from '../../../document/document-layer';

// With these, a tab reads like what it shows: from left to right, and each column from top to bottom.

/** What is left out of a tab is false or undefined there. */
export type Item = WidgetNode | false | undefined;

/** A row of the strip of tabs. */
export interface Tab {
  text: string;
  /** Not a positive number: the core knows nothing of these tabs. */
  id: string;
  /** Names the tab's elements. */
  name: string;
  /** Names the container of its tools, if not `name`. */
  page?: string;
  /** What has to be selected for the tab to show, joined by "|". The tab with "default" takes over from the others. */
  context?: string;
  items: Item[];
}

export const homeTabId = '-10';

/** The command's own label, in the wording of one kind of document if there is one. */
export const label = (command: string, kind?: DocumentType): string =>
  cleanLabel(_VYN(`.vyn:${command}`, kind));

/** The wording for where the command stands alone. */
export const contextLabel = (command: string, kind: DocumentType): string =>
  cleanLabel(_VYN(`.vyn:${command}`, kind, true));

/** Tools are named by their commands. A star asks for the label that `kind` has for the command. */
export function toolsOf(kind: DocumentType) {
  const create =
    (type: string) =>
    (entry: string, fields: WidgetNode = {}): WidgetNode => {
      const name = entry.replace('*', '');
      return {
        type,
        command: `.vyn:${name}`,
        text: label(name, entry === name ? undefined : kind),
        ...fields,
      };
    };
  const tool = create('toolitem');
  const tools = (entries: string, id?: string): WidgetNode =>
    toolbox(
      entries.split(' ').map((entry) => tool(entry)),
      id,
    );
  return {
    tool,
    /** With a large icon and its label. */
    big: create('bigtoolitem'),
    tools,
    /** One row for each text; a single tool in a row has its label beside it. */
    rows: (...texts: string[]): WidgetNode => column(texts.map((text) => tools(text))),
  };
}

export const toolbox = (children: Item[], id = ''): WidgetNode => ({
  type: 'toolbox',
  id,
  children: children.filter(isShown),
});

export const column = (children: Item[], id = ''): WidgetNode => ({
  type: 'container',
  id,
  vertical: true,
  children: children.filter(isShown),
});

export const row = (children: Item[], id = ''): WidgetNode => ({
  type: 'container',
  id,
  vertical: false,
  children: children.filter(isShown),
});

/** Does what the menu entry with this id does. */
export const action = (id: string, text: string): WidgetNode => ({ type: 'menubartoolitem', id, text });

export const bigAction = (id: string, text: string): WidgetNode => ({ type: 'bigmenubartoolitem', id, text });

/** The part behind the colon names the menu that it opens. */
export const menu = (id: string, text: string, command?: string): WidgetNode => ({
  type: 'menubutton',
  id,
  text,
  command,
});

export function isShown(item: Item): item is WidgetNode {
  return Boolean(item);
}
