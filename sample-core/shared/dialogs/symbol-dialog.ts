import { familiesOf } from '../fonts';
import { getOrCreate } from '../get-or-create';
import type { View } from '../view';
import { Dialog, type WidgetEvent } from './dialog';
import { drawPicture } from './picture';
import { Popup, togglePopup } from './popup';
import { button, column, label, row, type Widget } from './widgets';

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
        this.describeSelected(),
      ),
      row(
        button(this.defaultButton, '~Insert', { has_default: true }),
        { type: 'menubutton', id: 'recent', text: 'Recently used' },
        label('A double click inserts a character, too.'),
      ),
    );
  }

  override receive(event: WidgetEvent): void {
    const { id, cmd, data } = event;
    if (id === 'symbols' && cmd === 'activate') this.insert(data);
    else super.receive(event);
  }

  protected override onChange(id: string): void {
    if (id === 'symbols') {
      this.selected = this.textOf(id);
      const position = this.list.indexOf(this.selected);
      this.act({ control_id: 'symbols', action_type: 'select', position });
      this.replace(this.describeSelected());
    } else if (id === 'kinds') {
      this.kind = kinds[Number(this.textOf(id))] ?? this.kind;
      this.selected = this.list[0]!;
      this.replace(this.describeSymbols());
      this.replace(this.describeSelected());
    }
  }

  protected override onPress({ id }: WidgetEvent): void {
    if (id === 'insert') this.insert(this.selected);
    if (id === 'recent') togglePopup(new RecentSymbols(this.session, this.view, this.id));
  }

  private get list(): string[] {
    return symbols[this.kind]!.split(' ');
  }

  private describeSymbols(): Widget {
    const entries = this.list.map((text) => ({
      text,
      row: text,
      image: pictureOf(text, 26),
      selected: text === this.selected,
    }));
    return { type: 'iconview', id: 'symbols', entries };
  }

  /** Large enough to tell it from others. */
  private describeSelected(): Widget {
    return { type: 'image', id: 'selected', text: this.selected, image: pictureOf(this.selected, 78) };
  }

  private insert(symbol: string): void {
    useSymbol(this.session, this.view, symbol);
  }
}

/** The latest first. */
const recentSymbols = ['–', '…', '€', '→', '✓'];

function useSymbol(session: TypingSession, view: View, symbol: string): void {
  session.typeText(view, symbol);
  recentSymbols.splice(0, Infinity, ...new Set([symbol, ...recentSymbols].slice(0, 8)));
}

class RecentSymbols extends Popup<TypingSession> {
  protected override readonly opener;

  constructor(session: TypingSession, view: View, dialogId: number) {
    super(session, view);
    this.opener = { popupParent: String(dialogId), clickToClose: 'recent' };
  }

  protected override describe(): Widget {
    return row(...recentSymbols.map((symbol, index) => button(`recent${index}`, symbol)));
  }

  protected override onPress({ id }: WidgetEvent): void {
    const symbol = recentSymbols[Number(id.replace('recent', ''))];
    this.close();
    if (symbol) useSymbol(this.session, this.view, symbol);
  }
}

const pictures = new Map<string, string>();

function pictureOf(symbol: string, side: number): string {
  return getOrCreate(pictures, symbol + side, () =>
    drawPicture(side, side, (context) => {
      context.scale(side / 26, side / 26);
      context.font = `18px ${familiesOf('DejaVu Sans', false, false)}`;
      context.textAlign = 'center';
      context.fillStyle = '#1f2328';
      context.fillText(symbol, 13, 19);
    }),
  );
}
