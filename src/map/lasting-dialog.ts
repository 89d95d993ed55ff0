import { waitForAnswer } from '../channel/answers';
import { type Dialog, type DialogOptions, openDialog } from '../kit/dialog';
import type { DocumentMap } from './map';

interface LastingDialogOptions extends DialogOptions {
  /** What it does, it does at the caret, with what is selected, or in the current cell. */
  isForCaret?: boolean;
}

/**
 * For what the user writes into the document with a dialog. It stays until the document has that, whatever the connection does,
 * and never puts it anywhere else than where the user was.
 */
export function openLastingDialog(map: DocumentMap, options: LastingDialogOptions): Dialog {
  return new LastingDialog(map, options).dialog;
}

class LastingDialog {
  readonly dialog: Dialog;
  /** The user has answered, and the core may not have got that. */
  private isUnderWay = false;
  private doubt = '';
  private readonly viewId: number | undefined;
  private readonly life = new AbortController();

  constructor(
    private readonly map: DocumentMap,
    private readonly options: LastingDialogOptions,
  ) {
    this.viewId = map.docLayer?.viewId;
    this.dialog = openDialog({
      ...options,
      changesDocument: true,
      onAnswer: (answer, value) => this.onAnswer(answer, value),
      onClose: (byUser) => {
        this.isUnderWay = false;
        options.onClose?.(byUser);
        queueMicrotask(() => this.isUnderWay || this.dialog.isOpen || this.life.abort());
      },
    });
    const onLine = ({ isAway }: { isAway: boolean }): void => (isAway ? this.onOutage() : this.onReturn());
    map.on('documentaway', onLine, this.life.signal);
  }

  private onAnswer(answer: string, value: string): void {
    const { options } = this;
    const isMain = options.buttons?.some((button) => button.answer === answer && button.kind === 'primary');
    if (isMain && this.hasLostPlace) {
      this.askForPlace();
      return;
    }
    const { sentCount } = app.socket!.delivery;
    options.onAnswer?.(answer, value);
    if (isMain) void this.followAnswer(app.socket!.delivery.sentCount > sentCount);
  }

  private async followAnswer(isSent: boolean): Promise<void> {
    const { dialog, life } = this;
    this.isUnderWay = true;
    // What waits for its turn comes to nothing when the document is away before that.
    if (!isSent && !(await app.socket!.turns.take(() => Promise.resolve()))) return;
    if (this.hasLostPlace) {
      this.askForPlace();
      return;
    }
    const hasArrived = await waitForAnswer();
    life.abort();
    // The line was only silent. Who is just changing something there goes on.
    if (hasArrived && !dialog.element.contains(document.activeElement)) dialog.close();
  }

  private onOutage(): void {
    if (this.isUnderWay) this.dialog.standAside();
  }

  private onReturn(): void {
    if (this.isUnderWay) this.doubt = _('Part of it may already be in the document.');
    const { options, map } = this;
    // To a core that knows nobody who comes back, the page has told the cell's address, where others may have put another one.
    const isOtherCell = map.docLayer?.sheets && map.docLayer.viewId !== this.viewId;
    if (this.hasLostPlace || (options.isForCaret && isOtherCell)) this.askForPlace();
    else this.dialog.note = this.doubt;
  }

  private get hasLostPlace(): boolean {
    return this.options.isForCaret === true && this.map.textInput.hasLostPlace;
  }

  private askForPlace(): void {
    const { dialog, doubt } = this;
    dialog.standAside();
    dialog.note = `${doubt} ${_('Click where this belongs, or select the text for it.')}`;
  }
}
