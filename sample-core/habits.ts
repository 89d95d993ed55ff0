/** What other cores do in another way than this one. */
export interface Habits {
  /** What the core has to tell comes so long after its answer to a "ping". */
  newsMs: number;
  /** So much later than the rest, if ever, it tells that one writes in a cell, or no longer does. */
  writingMs: number | 'never';
  /** It tells of each change twice, and sends the new picture once. */
  tellsTwice: boolean;
  /** It goes to a slide or sheet without a word. */
  switchesInSilence: boolean;
  /** It never answers a "ping". */
  isMute: boolean;
  /** It lists slides without their names. */
  hidesSlideNames: boolean;
  /** Whenever a selected shape has changed, it first tells that nothing is selected. */
  clearsShapeFirst: boolean;
  /** Its JSON knows only texts: numbers, yes and no are some, and so is a list without entries. */
  writesTexts: boolean;
}

export const ownHabits: Readonly<Habits> = {
  newsMs: 0,
  writingMs: 0,
  tellsTwice: false,
  switchesInSilence: false,
  isMute: false,
  hidesSlideNames: false,
  clearsShapeFirst: false,
  writesTexts: false,
};

/** Passes on all that the core tells one page, in the way of another core. The habits may change at any time. */
export class Teller {
  private names = '';
  /** Where the user has gone last, unless the core has gone elsewhere since. */
  private toldPart: string | undefined;
  private hasShape = false;

  constructor(
    private readonly habits: Readonly<Partial<Habits>>,
    private readonly pass: (frame: string | Buffer) => void,
  ) {}

  /** The core has just heard that. */
  note(message: string): void {
    this.toldPart = /^setclientpart part=(\d+)/.exec(message)?.[1] ?? this.toldPart;
  }

  tell(frame: string | Buffer): void {
    const { newsMs = 0, writingMs = 0, isMute, writesTexts } = this.habits;
    const text = typeof frame === 'string' ? frame : '';
    const message = writesTexts ? writeTexts(text) : text;
    const isAnswer = message.startsWith('pong');
    const isWriting = message.startsWith('statechanged: .vyn:InsertMode');
    if ((isAnswer && isMute) || (isWriting && writingMs === 'never')) return;
    const lateMs = (isAnswer ? 0 : newsMs) + (isWriting ? Number(writingMs) : 0);
    for (const said of message ? this.reword(message) : [frame])
      if (lateMs > 0) setTimeout(() => this.pass(said), lateMs);
      else this.pass(said);
  }

  private reword(message: string): string[] {
    const { tellsTwice, switchesInSilence, hidesSlideNames, clearsShapeFirst } = this.habits;
    if (this.isAboutSwitch(message) && switchesInSilence) return [];
    if (tellsTwice && message.startsWith('invalidatetiles:')) return [message, message];
    if (hidesSlideNames && /^status(update)?: type=(presentation|drawing)/.test(message))
      return message.split('\n', 1);
    if (!message.startsWith('graphicselection:')) return [message];
    const hadShape = this.hasShape;
    this.hasShape = /^graphicselection: -?\d/.test(message);
    return clearsShapeFirst && hadShape && this.hasShape ? ['graphicselection: EMPTY', message] : [message];
  }

  /** It tells nothing else than that it is where the user went. */
  private isAboutSwitch(message: string): boolean {
    const part = /^setpart: (?:part=)?(\d+)/.exec(message)?.[1];
    if (part !== undefined) {
      if (part !== this.toldPart) this.toldPart = undefined;
      return part === this.toldPart;
    }
    const [, current, names] = /^status(?:update)?: .*current=(\d+)[^\n]*([^]*)/.exec(message) ?? [];
    if (names === undefined) return false;
    const isSame = names === this.names;
    this.names = names;
    return message.startsWith('statusupdate') && isSame && current === this.toldPart;
  }
}

/** What a user wrote may look like JSON, and some JSON comes from the server around the core. */
const othersWords =
  /^(cellformula|searchnotfound|textselectioncontent|mivoserver|wopi|filemode|restrictedCommands|commandresult)\b/;

function writeTexts(message: string): string {
  const [, start, json] = /^(\w+:? ?(?:-?\d+, )*)([{[].*)$/s.exec(message) ?? [];
  if (json === undefined || othersWords.test(message)) return message;
  const write = (key: string, value: unknown): unknown => {
    if (typeof value !== 'object') return String(value);
    return key !== '' && value && Object.keys(value).length === 0 ? '' : value;
  };
  return start + JSON.stringify(JSON.parse(json), write);
}
