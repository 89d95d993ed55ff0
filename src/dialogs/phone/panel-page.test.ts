import { expect, test, vi } from 'vitest';
import type { WidgetNode } from '../nodes';
import { openTestMap } from '../test-map';
import { PanelPage, type PageOwner } from './panel-page';

test.each<[name: string, control: WidgetNode, isShown: boolean]>([
  ['stays hidden', {}, false],
  ['appears when that says so', { visible: 'true' }, true],
])('what the core has hidden %s when it comes anew', (_name, fields, isShown) => {
  const owner = { map: openTestMap().map, onLevels: vi.fn() } as unknown as PageOwner;
  const control = { id: 'name', type: 'edit', text: 'old' };
  const page = new PanelPage(owner, { id: '5', type: 'dialog', children: [control] });
  document.body.append(page.element);
  page.build();
  page.act({ control_id: 'name', action_type: 'hide' });
  page.update({ ...control, text: 'new', ...fields });
  const field = page.element.querySelector('input')!;
  expect([field.value, !field.classList.contains('hidden')]).toEqual(['new', isShown]);
});
