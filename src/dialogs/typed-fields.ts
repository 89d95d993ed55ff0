import { tellLoss } from '../channel/notices';
import { openDialog } from '../kit/dialog';
import type { DocumentMap } from '../map/map';
import { findById } from './element-index';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Knows what the user has entered in a core's dialog, which goes with the connection. */
export class TypedFields {
  /** The core may send a field anew, with what the user has entered. */
  private readonly ids = new Set<string>();
  /** Something was ticked or chosen from a list. */
  private isAnyChosen = false;

  constructor(private readonly dialog: HTMLElement) {
    // The arrows beside a number tell only of the change.
    for (const type of ['input', 'change']) dialog.addEventListener(type, this.onEntry);
  }

  /** What was entered stays in the page's corner, so that nobody has to remember it. Of mere choices, one hears that they may be lost. */
  keepInSight(map: DocumentMap, title: string): void {
    const fields = [...this.ids].flatMap((id) => fieldIn(findById(this.dialog, id)) ?? []);
    if (fields.length === 0) {
      if (this.isAnyChosen) map.textInput.whenBack(() => tellLoss(map));
      return;
    }
    const content = document.createElement('div');
    content.append(...fields.map(createCopy));
    openDialog({
      title,
      message: _('The connection was lost. You had entered:'),
      content,
      inCorner: true,
      hasCloseButton: true,
    });
  }

  private readonly onEntry = ({ target }: Event): void => {
    if (!isTextField(target)) this.isAnyChosen = true;
    const widget = isTextField(target) && target.closest('[id]');
    if (widget && widget !== this.dialog) this.ids.add(widget.id);
  };
}

function isTextField(target: unknown): target is TextField {
  return (
    target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type === 'text')
  );
}

/** A number stands in a widget of its own, with its unit. */
function fieldIn(widget: HTMLElement | undefined): TextField | undefined {
  return [widget, ...(widget?.querySelectorAll('input, textarea') ?? [])].find(isTextField);
}

function createCopy({ ariaLabel, value }: TextField): HTMLElement {
  const label = document.createElement('label');
  label.className = 'dialog-field';
  const copy = document.createElement('input');
  copy.readOnly = true;
  copy.value = value;
  label.append(ariaLabel ?? '', copy);
  return label;
}
