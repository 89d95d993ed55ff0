/*
 * Offers the paragraph styles as a row of small pictures, each with the name drawn in the look of
 * its style. A click sends back a position in the list of names, which becomes the style of the
 * selected paragraphs. The other way round, news make the bar mark the style at the selection.
 * Both ways rely on the one order of names.
 */
import { Folibar } from '../../shared/dialogs/folibar';
import { drawPicture } from '../../shared/dialogs/picture';
import type { Widget } from '../../shared/dialogs/widgets';
import { getOrCreate } from '../../shared/get-or-create';
import { setParagraphs } from '../commands/paragraph-commands';
import { SelectedLooks } from '../commands/selected-looks';
import { defaults, styleOf, styles } from '../layout/styles';
import type { TextSession } from '../text-session';
import type { TextView } from '../text-view';

const names = [...styles.keys()];
const stylesId = 'stylesview';

/** Paragraphs get their style from a row of pictures. */
export class TextFolibar extends Folibar<TextSession, TextView> {
  /**
   * The position told last. It is undefined at first, so the first news always tells one.
   */
  private selected: number | undefined;

  protected override describeLists(): Widget[] {
    const enabled = this.session.canFormat(this.view);
    // None is marked here, since onNews tells the selection by itself.
    const entries = names.map((name, row) => ({ text: name, image: picture(name), row, selected: false }));
    return [{ type: 'iconview', id: stylesId, enabled, entries }];
  }

  override onNews(): void {
    super.onNews();
    const style = new SelectedLooks(this.session, this.view).ofParagraphs('style');
    // Gives -1 when the selected paragraphs have no style from the list.
    const position = names.indexOf(style ?? '');
    if (position === this.selected) return;
    this.selected = position;
    this.act({ control_id: stylesId, action_type: 'select', position });
  }

  protected override onChange(id: string): void {
    // A text that is no valid position finds no name, and the text is left alone.
    const style = names[Number(this.textOf(id))];
    if (id !== stylesId || style === undefined) return;
    setParagraphs(this.session, this.view, { style });
    this.session.update();
  }
}

const width = 84;
const height = 44;
/**
 * Shared by all bars, so each name is drawn once.
 */
const pictures = new Map<string, string>();

/** The name as the style shows it, as far as there is room. */
function picture(name: string): string {
  return getOrCreate(pictures, name, () => drawName(name));
}

function drawName(name: string): string {
  const { font, size, bold, italic, color } = { ...defaults, ...styleOf({ style: name }) };
  return drawPicture(width, height, (context) => {
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
    context.fillStyle = color;
    // Keeps the letters between 9 and 17: size 12 is shown as 10.8, and size 28 as 17.
    const shownSize = Math.min(Math.max(size * 0.9, 9), 17);
    context.font = `${italic ? 'italic ' : ''}${bold ? 'bold ' : ''}${shownSize}px "${font}"`;
    context.textBaseline = 'middle';
    const fits = context.measureText(name).width <= width - 8;
    // Breaks at the last blank only, giving two lines at most. A single long word stays whole and
    // is made smaller below.
    const lines = fits ? [name] : name.split(/ (?=\S+$)/);
    const textWidth = Math.max(...lines.map((line) => context.measureText(line).width));
    // Only ever makes smaller. 76 are free, so a line of 95 is drawn at 0.8.
    const scale = Math.min(1, (width - 8) / textWidth);
    context.translate(4, height / 2);
    context.scale(scale, scale);
    const lineHeight = shownSize * 1.2;
    // Centres the lines around the middle: with a line height of 12, two lines stand at -6 and 6.
    const top = (-lineHeight * (lines.length - 1)) / 2;
    lines.forEach((line, index) => context.fillText(line, 0, top + index * lineHeight));
  });
}
