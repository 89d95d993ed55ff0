/*
 * Offers a fixed list of symbols as pictures and types the chosen one into the document. A symbol
 * gets there in two ways: activating its entry types it at once, while selecting it only remembers
 * it until the button is pressed. The pictures are kept for all dialogs of the process.
 */
import { familiesOf } from '../fonts';
import { getOrCreate } from '../get-or-create';
import type { View } from '../view';
import { Dialog, type WidgetEvent } from './dialog';
import { drawPicture } from './picture';
import { button, column, type Widget } from './widgets';

const symbols = '– — … “ ” „ « » • · § © ® ™ € £ ¥ ± × ÷ ≈ ≠ ≤ ≥ ∞ √ ° ½ ¼ ← ↑ → ↓ α β π Ω ★ ✓ ♥'.split(' ');

/** A document that one can write in. */
interface TypingSession {
  typeText(view: View, text: string): void;
}

/** Stays open, since one symbol often follows another. */
export class SymbolDialog extends Dialog<TypingSession> {
  override readonly title = 'Special Characters';
  protected override readonly answers = { ok: 'Close' };
  protected override readonly defaultButton = 'insert';
  private selected = symbols[0]!;

  protected override describe(): Widget {
    const entries = symbols.map((text) => ({
      text,
      row: text,
      image: pictureOf(text),
      selected: text === this.selected,
    }));
    return column(
      { type: 'scrollwindow', children: [{ type: 'iconview', id: 'symbols', entries }] },
      button(this.defaultButton, '~Insert', { has_default: true }),
    );
  }

  override receive(event: WidgetEvent): void {
    const { id, cmd, data } = event;
    // Types what the event carries and leaves the remembered selection as it was.
    if (id === 'symbols' && cmd === 'activate') this.session.typeText(this.view, data);
    else super.receive(event);
  }

  protected override onChange(id: string): void {
    this.selected = this.textOf(id);
    // Counts from zero in the order of the list, so "…" gives 2.
    const position = symbols.indexOf(this.selected);
    this.act({ control_id: id, action_type: 'select', position });
  }

  protected override onPress(): void {
    this.session.typeText(this.view, this.selected);
  }
}

/**
 * Keyed by the symbol alone, so size, font and colour must not differ between dialogs.
 */
const pictures = new Map<string, string>();
const side = 26;

function pictureOf(symbol: string): string {
  return getOrCreate(pictures, symbol, () =>
    drawPicture(side, side, (context) => {
      context.font = `18px ${familiesOf('DejaVu Sans', false, false)}`;
      context.textAlign = 'center';
      context.fillStyle = '#1f2328';
      // Centred on x = 13; 19 is the baseline, which leaves 7 pixels below it for descenders.
      context.fillText(symbol, side / 2, 19);
    }),
  );
}
