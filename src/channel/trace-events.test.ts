/*
 * Records a short trace and compares all the messages that `TraceEvents` sends, in their order,
 * with the times blanked out because they differ from run to run.
 */
import { expect, test } from 'vitest';
import { TraceEvents } from './trace-events';

test('writes events while recording, each end at most once', () => {
  const sent: string[] = [];
  const traces = new TraceEvents((message) => sent.push(message.replace(/(ts|dur)=\d+/g, '$1=N')));
  expect(traces.async('early')).toBeUndefined();
  expect(traces.complete('early')).toBeUndefined();
  expect(sent).toEqual([]);

  traces.record(true);
  const first = traces.async('loadTile');
  // Aborting sends nothing but gives the row back: this event had `id=1 tid=2`, and the third gets
  // `id=2 tid=2`.
  traces.async('loadTile')?.abort();
  const third = traces.async('loadTile');
  first?.finish();
  first?.finish();
  third?.abort();
  traces.completeFromMessage('invalidatetiles:.EMPTY')?.finish();
  // Without a colon, the name is cut to 25 characters, while the argument keeps all 30.
  traces.completeFromMessage('a'.repeat(30))?.finish();
  traces.record(false);
  expect(sent).toEqual([
    'traceeventrecording start',
    'TRACEEVENT name=loadTile ph=S ts=N id=0 tid=1',
    'TRACEEVENT name=loadTile ph=S ts=N id=1 tid=2',
    'TRACEEVENT name=loadTile ph=S ts=N id=2 tid=2',
    'TRACEEVENT name=loadTile ph=F ts=N id=0 tid=1',
    'TRACEEVENT name=invalidatetiles ph=X ts=N dur=N args={"message":"invalidatetiles:.EMPTY"}',
    `TRACEEVENT name=${'a'.repeat(25)} ph=X ts=N dur=N args={"message":"${'a'.repeat(30)}"}`,
    'traceeventrecording stop',
  ]);
});
