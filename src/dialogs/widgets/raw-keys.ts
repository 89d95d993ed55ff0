import { isForInputMethod, toCoreKey } from '../../map/browser-keys';
import { VYNKey, VYNModifier } from '../../channel/key-codes';
import type { WidgetBuilder } from '../builder';

const namedKeys: Record<string, number> = {
  Enter: VYNKey.RETURN,
  Escape: VYNKey.ESCAPE,
  ArrowLeft: VYNKey.LEFT,
  ArrowRight: VYNKey.RIGHT,
  Backspace: VYNKey.BACKSPACE,
  ' ': VYNKey.SPACE,
};

/** Tells the core what is typed and selected. The field stays as it is until the core has changed its text. */
export function reportRawKeys(field: HTMLTextAreaElement, builder: WidgetBuilder): void {
  const report = (code: number): void => builder.callback('edit', 'keypress', field, code);
  field.addEventListener('keydown', (event) => {
    const code = isForInputMethod(event) ? undefined : codeOf(event);
    if (code === undefined) return;
    event.preventDefault();
    report(code);
  });
  // Accents, input methods and on-screen keyboards bring text without a key that would tell of it.
  const type = (text: string | null): void => {
    for (const letter of text ?? '') report(letter.codePointAt(0)!);
  };
  field.addEventListener('compositionend', ({ data }) => type(data));
  field.addEventListener('beforeinput', (event) => {
    if (event.isComposing || !event.data) return;
    event.preventDefault();
    type(event.data);
  });
  // What changes here all the same is not for the core.
  field.addEventListener('input', () => (field.defaultValue = field.value));
  field.addEventListener('mouseup', () =>
    builder.callback('edit', 'textselection', field, `${field.selectionStart};${field.selectionEnd}`),
  );
}

function codeOf(event: KeyboardEvent): number | undefined {
  const { key } = event;
  if (Object.hasOwn(namedKeys, key)) return namedKeys[key];
  if (key.length !== 1) return undefined;
  // On many keyboards, "@" and the like are typed with a key that counts as Ctrl and Alt.
  const isCommand = (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph');
  if (!isCommand) return key.charCodeAt(0);
  // Copying changes nothing, and only the browser can do it.
  if (key.toLowerCase() === 'c') return undefined;
  return toCoreKey(key.toUpperCase().charCodeAt(0)) | VYNModifier.CTRL;
}
