/** A switch of the panel, with what it does when it is ticked or unticked. */
export interface DebugSwitch {
  label: string;
  change: (isOn: boolean) => void;
}

/** Lines of text in the corner of the document, and a list of check boxes. */
export class DebugPanel {
  private readonly lines = document.createElement('div');
  private readonly list = document.createElement('fieldset');
  private readonly boxes = new Map<string, HTMLInputElement>();

  constructor(lineNames: readonly string[], switches: readonly DebugSwitch[]) {
    this.lines.className = 'debug-lines';
    for (const name of lineNames) {
      const line = document.createElement('p');
      line.dataset['name'] = name;
      this.lines.append(line);
    }
    this.list.className = 'debug-switches';
    for (const { label, change } of switches) {
      const box = document.createElement('input');
      box.type = 'checkbox';
      box.addEventListener('change', () => change(box.checked));
      const row = document.createElement('label');
      row.append(box, label);
      this.list.append(row);
      this.boxes.set(label, box);
    }
    document.getElementById('document-container')!.append(this.lines, this.list);
  }

  write(lineName: string, text: string): void {
    this.lines.querySelector(`[data-name="${lineName}"]`)!.textContent = text;
  }

  showLines(isShown: boolean): void {
    this.lines.hidden = !isShown;
  }

  showSwitches(isShown: boolean): void {
    this.list.hidden = !isShown;
  }

  /** Does nothing when it is so already. */
  tick(label: string, isTicked: boolean): void {
    const box = this.boxes.get(label)!;
    if (box.checked !== isTicked) box.click();
  }

  remove(): void {
    this.lines.remove();
    this.list.remove();
  }
}
