import { familiesOf } from '../fonts';
import { getOrCreate } from '../get-or-create';
import type { View } from '../view';
import { Dialog, type WidgetEvent } from './dialog';
import { drawPicture } from './picture';
import { button, column, row, type Widget } from './widgets';

const symbols: Record<string, string> = {
  Punctuation: '– — … “ ” ‘ ’ „ ‚ « » ‹ › • · § ¶ † ‡ © ® ™ ¡ ¿',
  Currency: '€ £ ¥ ¢ ₹ ₽ ₩ ₺ ₪ ₫ ₱ ₴',
  Mathematics: '± × ÷ ≈ ≠ ≤ ≥ ∞ √ ∑ ∏ ∫ ∂ ∆ π µ ° ′ ″ ½ ⅓ ¼ ¾ ‰ ∈ ∅ ∪ ∩ ⊂',
  Arrows: '← ↑ → ↓ ↔ ↕ ⇐ ⇑ ⇒ ⇓ ⇔ ↵ ↺ ↻',
  Greek: 'α β γ δ ε ζ η θ ι κ λ μ ν ξ ο π ρ σ τ υ φ χ ψ ω Γ Δ Θ Λ Ξ Π Σ Φ Ψ Ω',
  Signs: '★ ☆ ✓ ✗ ♥ ♦ ♣ ♠ ♪ ♫ ☀ ☁ ☂ ☃ ☎ ✉ ✂ ☕ ⚠ ⚡',
};
const kinds = Object.keys(symbols);

/** A document that one can write in. */
export interface TypingSession {
  typeText(view: View, text: string): void;
}

/** Stays open, since one symbol often follows another. */
export class SymbolDialog extends Dialog<TypingSession> {
  override readonly title = 'Special Characters';
  protected override readonly answers = { ok: 'Close' };
  protected override readonly defaultButton = 'insert';
  private kind = kinds[0]!;
  private selected = this.list[0]!;

  protected override describe(): Widget {
    const entries = kinds.map((text, index) => ({ text, row: String(index), selected: index === 0 }));
    return column(
      row(
        { type: 'treelistbox', id: 'kinds', entries },
        { type: 'scrollwindow', children: [this.describeSymbols()] },
      ),
      button(this.defaultButton, '~Insert', { has_default: true }),
    );
  }

  override receive(event: WidgetEvent): void {
    const { id, cmd, data } = event;
    if (id === 'symbols' && cmd === 'activate') this.session.typeText(this.view, data);
    else super.receive(event);
  }

  protected override onChange(id: string): void {
    if (id === 'symbols') {
      this.selected = this.textOf(id);
      const position = this.list.indexOf(this.selected);
      this.act({ control_id: 'symbols', action_type: 'select', position });
    } else if (id === 'kinds') {
      this.kind = kinds[Number(this.textOf(id))] ?? this.kind;
      this.selected = this.list[0]!;
      this.replace(this.describeSymbols());
    }
  }

  protected override onPress({ id }: WidgetEvent): void {
    if (id === 'insert') this.session.typeText(this.view, this.selected);
  }

  private get list(): string[] {
    return symbols[this.kind]!.split(' ');
  }

  private describeSymbols(): Widget {
    const entries = this.list.map((text) => ({
      text,
      row: text,
      image: pictureOf(text),
      selected: text === this.selected,
    }));
    return { type: 'iconview', id: 'symbols', entries };
  }
}

const pictures = new Map<string, string>();
const side = 26;

function pictureOf(symbol: string): string {
  return getOrCreate(pictures, symbol, () =>
    drawPicture(side, side, (context) => {
      context.font = `18px ${familiesOf('DejaVu Sans', false, false)}`;
      context.textAlign = 'center';
      context.fillStyle = '#1f2328';
      context.fillText(symbol, side / 2, 19);
    }),
  );
}
