/*
 * Sends raw server messages through a test session and checks the text and links that
 * followVersions makes of them.
 */
import { expect, test } from 'vitest';
import { openTestSession } from '../channel/messages/test-session';
import { followVersions } from './about-versions';

test('the about dialog shows versions as text and links only to real revisions', () => {
  const { receive, map } = openTestSession();
  followVersions(map);
  // The lines must exist first, as versions for a missing line are dropped.
  for (const id of ['mivowsd-version', 'mivowsd-id', 'qokit-version'])
    document.body.append(Object.assign(document.createElement('div'), { id }));
  receive('mivoserver {"Id":"<i>x</i>","Version":"<b>1</b>","Hash":"abc123","Protocol":"0.1"}');
  // The build id is cut to seven characters, all zeros here, so it stays plain text.
  receive(
    'qokitversion {"ProductName":"Core","ProductVersion":"2","ProductExtension":".1","BuildId":"0000000000"}',
  );
  expect([...document.body.children].map((line) => line.textContent)).toEqual([
    '<b>1</b> git hash:\u00a0abc123',
    '<i>x</i>',
    'Core 2.1 git hash:\u00a00000000',
  ]);
  // The two links are the server's hash and its id; the core adds none.
  expect([...document.links].map(({ rel, target }) => [rel, target])).toEqual([
    ['noopener', '_blank'],
    ['noopener', '_blank'],
  ]);
  document.body.replaceChildren();
});
