/*
 * Resizes the container of the formula bar step by step and checks which messages reach the
 * socket, the memory of the last size told lasting from one step to the next.
 */
import { expect, test } from 'vitest';
import { fakeWindows } from '../channel/test-frame';
import { createTestMap } from './test-map';

test('the core is told the size of the formula bar whenever it is a new one', () => {
  const { map, socket } = createTestMap();
  document.body.insertAdjacentHTML('beforeend', '<div id="tabulo-inputbar"><div></div></div>');
  const container = document.querySelector<HTMLElement>('#tabulo-inputbar > div')!;
  const resize = (width: number, height: number): string[] => {
    container.style.cssText = `width: ${width}px; height: ${height}px`;
    map.onResize();
    return socket.take();
  };
  // The core has no window for the bar yet, so there is no id to address.
  expect(resize(600, 30)).toEqual([]);
  map.coreWindows = fakeWindows({ formulaInputBar: { id: 7 } });
  expect(resize(600, 30)).toEqual(['resizewindow 7 size=600,30']);
  expect(resize(600, 30)).toEqual([]);
  expect(resize(600, 0)).toEqual([]);

  // Its picture is as large already.
  container.innerHTML = '<div style="width: 500px; height: 30px"></div>';
  // Never told, but the child inside measures 500 by 30 already.
  expect(resize(500, 30)).toEqual([]);
  expect(resize(640, 30)).toEqual(['resizewindow 7 size=640,30']);
});
