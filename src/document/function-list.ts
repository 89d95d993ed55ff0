import { parseCoreJson } from '../base/core-json';
import type { WidgetNode } from '../map/events';
import type { DocumentMap } from '../map/map';

declare module '../map/map' {
  interface DocumentMap {
    /** All functions of a spreadsheet, for the phone's bottom panel. */
    functionWizardData: WidgetNode | undefined;
  }
}

interface CellFunction {
  signature: string;
  description: string;
  index: number;
  /** The place of its category in the list of them. */
  category?: number;
}

interface FunctionList {
  categories?: { name: string }[];
  functions: CellFunction[];
  /** All functions, and not only those that fit what the user has typed. */
  wholeList?: boolean;
}

/** Shows the functions that a cell's formula can use in the phone's bottom panel. */
export function openFunctionList(map: DocumentMap, payload: string): void {
  const answer = parseCoreJson(payload) as FunctionList | CellFunction[];
  const { categories = [], functions, wholeList } = Array.isArray(answer) ? { functions: answer } : answer;
  const panels: WidgetNode[] = categories.map(({ name }, index) => ({
    id: '',
    type: 'panel',
    text: name,
    index,
    enabled: true,
    children: [],
  }));
  const tree: WidgetNode = {
    id: 'funclist',
    type: '',
    text: _('Functions'),
    enabled: true,
    children: [...panels],
  };
  for (const entry of functions) (panels[entry.category ?? -1] ?? tree).children!.push(nodeOf(entry));

  map.fire('closemobilewizard');
  if (wholeList) map.functionWizardData = tree;
  map.fire('mobilewizard', { data: tree });
}

function nodeOf({ signature, description, index }: CellFunction): WidgetNode {
  const name = signature.split('(')[0]!;
  return {
    id: '',
    type: 'tabulofuncpanel',
    text: name,
    functionName: name,
    index,
    enabled: true,
    children: [
      { id: '', type: 'htmlcontrol', content: describe(signature, description), style: 'func-info' },
    ],
  };
}

function describe(signature: string, description: string): HTMLElement {
  const element = document.createElement('div');
  for (const [className, text] of [
    ['func-info-sig', signature],
    ['func-info-desc', description],
  ] as const) {
    const block = element.appendChild(document.createElement('div'));
    block.className = className;
    block.textContent = text;
  }
  return element;
}
