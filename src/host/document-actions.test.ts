import { expect, test, vi } from 'vitest';
import type { Map } from '../map/map';
import { documentActionFeatures } from './document-actions';

test('saves under a name that cannot break the message, and does nothing without one', () => {
  const sendMessage = vi.fn();
  vi.stubGlobal('app', { ...app, socket: { sendMessage } });
  const map = Object.assign({ showBusy: vi.fn() }, documentActionFeatures) as unknown as Map;
  map.saveAs('');
  map.saveAs('new name.odt');
  expect(sendMessage.mock.calls).toEqual([['saveas url=wopi:new%20name.odt format= options=']]);
  expect(map.showBusy).toHaveBeenCalledExactlyOnceWith('Saving...', false);
  vi.unstubAllGlobals();
});
