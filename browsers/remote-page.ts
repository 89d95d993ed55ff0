/** What the tests need of any browser. Keys and pointers are the actions of the WebDriver standard. */
export interface RemotePage {
  goTo(address: string): Promise<void>;
  /** Runs an expression in the page; its value must be plain data, or a promise of that. */
  evaluate(expression: string): Promise<unknown>;
  act(actions: InputActions[]): Promise<void>;
  turnWheel(place: Place, deltaY: number, isCtrlHeld: boolean): Promise<void>;
  /** Base64 of a PNG picture. */
  takePicture(): Promise<string>;
  close(): Promise<void>;
}

export interface Place {
  x: number;
  y: number;
}

export interface InputActions {
  type: 'key' | 'pointer' | 'wheel' | 'none';
  id: string;
  actions: object[];
}
