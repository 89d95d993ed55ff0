/** For a key that types nothing, with its modifiers. */
export function messageToPress(key: number): string {
  return `key type=input char=0 key=${key}\n`;
}

export function messageToGoToCell(address: string): string {
  return `vyn .vyn:GoToCell ${JSON.stringify({ ToPoint: { type: 'string', value: address } })}`;
}
