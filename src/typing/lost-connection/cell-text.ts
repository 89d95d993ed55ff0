import { VYNKey, VYNModifier } from '../../channel/key-codes';

/** What the core has to be told to write a text into a cell, whose lines are parted by a key. */
export function messagesToWrite(text: string): string[] {
  return text
    .split('\n')
    .flatMap((line, index) => [
      ...(index > 0 ? [messageToPress(VYNKey.RETURN | VYNModifier.CTRL)] : []),
      ...(line ? [`textinput id=0 text=${encodeURIComponent(line)}`] : []),
    ]);
}

/** For a key that types nothing, with its modifiers. */
export function messageToPress(key: number): string {
  return `key type=input char=0 key=${key}\n`;
}

export function messageToGoToCell(address: string): string {
  return `vyn .vyn:GoToCell ${JSON.stringify({ ToPoint: { type: 'string', value: address } })}`;
}
