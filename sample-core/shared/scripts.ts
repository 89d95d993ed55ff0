/*
 * Carries out known scripts by replaying them as ordinary page messages. The name behind the
 * prefix selects a function that turns the command's values into messages, and the session answers
 * these as if the page had sent them. The page then gets one result, also for an unknown name.
 */
import type { OfficeCommand } from '../protocol/office-command';
import { Request } from '../protocol/request';
import type { Incoming } from './answers';

export const scriptPrefix = 'vnd.kinvale.script:';

interface Action {
  /** As a page would send it. */
  message: string;
  attachment?: string;
}

/** The scripts that host pages can run, by file and function, and what a user would do in place of each. */
const scripts = new Map<string, (values: OfficeCommand) => Action[]>([
  [
    'InsertText.py$InsertText',
    (values) => [{ message: 'paste mimetype=text/plain;charset=utf-8', attachment: values.textOf('text') }],
  ],
  ['Capitalise.py$capitalisePython', () => [{ message: 'vyn .vyn:ChangeCaseToTitleCase' }]],
  ['CellColour.py$SetCellColour', colourCell],
]);

/** Counts columns and rows from 0. */
function colourCell(values: OfficeCommand): Action[] {
  // Columns beyond Z end up at Z, as the address has a single letter: x=2 and y=4 give $C$5, x=30
  // gives column Z.
  const column = String.fromCharCode('A'.charCodeAt(0) + Math.min(25, values.numberOf('x')));
  // "#FF8000" becomes 16744448; what is no hexadecimal number becomes 0.
  const colour = Number.parseInt(values.textOf('color').replace('#', ''), 16) || 0;
  return [
    { message: `vyn .vyn:GoToCell?ToPoint:string=$${column}$${values.numberOf('y') + 1}` },
    { message: `vyn .vyn:BackgroundColor {"BackgroundColor":{"type":"long","value":${colour}}}` },
  ];
}

export async function runScript<Message extends Incoming>(
  { request, session, view }: Pick<Message, 'request' | 'session' | 'view'>,
  values: OfficeCommand,
): Promise<void> {
  const name = values.name.slice(scriptPrefix.length);
  const actions = scripts.get(name)?.(values);
  // One after the other, since colouring relies on the cell that the message before went to.
  for (const { message, attachment = '' } of actions ?? [])
    await session.answer(view, new Request(message), Buffer.from(attachment));
  const answer = {
    commandName: request.rest.split(' ', 1)[0],
    success: actions !== undefined,
    result: { type: 'string', value: actions ? '' : `There is no script "${name}".` },
  };
  view.send(`vyncommandresult: ${JSON.stringify(answer)}`);
}
