import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';

/** Ends a process that was started as `detached`, with all that it started itself. */
export async function end(child: ChildProcess): Promise<void> {
  if (child.exitCode !== null || child.pid === undefined) return;
  const exited = once(child, 'exit');
  process.kill(-child.pid, 'SIGKILL');
  await exited;
}
