import { expect, test } from 'vitest';
import { EventHub } from '../base/event-hub';
import type { MapEvents } from '../map/events';
import type { Map } from '../map/map';
import { WOPI } from './wopi';

test('keeps the host properties that it knows, in their own type', () => {
  const map = new EventHub<MapEvents>();
  const wopi = new WOPI(map as unknown as Map);
  wopi.enable();
  map.fire('wopiprops', {
    BaseFileName: 'a.odt',
    DisableCopy: true,
    DisableInactiveMessages: 'no',
    disable: 1,
  });
  expect(wopi).toMatchObject({ BaseFileName: 'a.odt', DisableCopy: true, DisableInactiveMessages: false });
  wopi.disable();
  map.fire('wopiprops', { BaseFileName: 'b.odt' });
  expect(wopi.BaseFileName).toBe('a.odt');
});
