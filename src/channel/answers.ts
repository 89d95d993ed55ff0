/** Not every core answers. */
const longestWaitMs = 5000;

/** Until the core has dealt with all that was sent. Never resolves when the connection is lost, even if nobody has noticed yet. */
export function untilAnswered(): Promise<void> {
  const socket = app.socket!;
  return new Promise((resolve) => socket.delivery.whenAnswered(() => socket.connected() && resolve()));
}

/** The same when the core has told what came of all that, too. */
export function untilTold(longestMs?: number): Promise<void> {
  const socket = app.socket!;
  return new Promise((resolve) => socket.delivery.whenTold(() => socket.connected() && resolve(), longestMs));
}

/** False when the core does not answer. One that is known to do so may be busy, and gets all the time that it needs. */
export function waitForAnswer(answer = untilAnswered()): Promise<boolean> {
  const answered = answer.then(() => true);
  const tooLate = new Promise<false>((resolve) => setTimeout(() => resolve(false), longestWaitMs));
  return app.socket!.delivery.hasAnswered ? answered : Promise.race([answered, tooLate]);
}
