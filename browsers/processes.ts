import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';

const patienceMs = 5000;

/** Ends a process that was started as `detached`, with all that it started itself. */
export async function end(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.pid === undefined) return;
  const exited = once(child, 'exit');
  const group = -child.pid;
  process.kill(group, 'SIGTERM');
  const timer = setTimeout(() => process.kill(group, 'SIGKILL'), patienceMs);
  await exited;
  clearTimeout(timer);
}
