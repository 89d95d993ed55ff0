/*
 * Shows the looks of what is selected in a sidebar and applies what the user picks there.
 * describeFields decides by the selection which fields exist, and describePanels arranges just
 * those, so the two have to agree. Each choice comes back through onChange with the id of its
 * widget, is written to the slide, the shape or the text, and then refreshes the sidebar. The
 * dashes of lines are the exception: they have a popup of their own, which changes the shape
 * directly.
 */
import { colourChoice, paleColours, strongColours } from '../../shared/dialogs/colours';
import type { WidgetEvent } from '../../shared/dialogs/dialog';
import { Popup, togglePopup } from '../../shared/dialogs/popup';
import { panel, Sidebar, textPanel, tool, tools } from '../../shared/dialogs/sidebar';
import { writeNumber } from '../../shared/dialogs/translation';
import { button, label, listBox, row, type Widget } from '../../shared/dialogs/widgets';
import { fontSizes, readSize } from '../../shared/font-sizes';
import { fontNames } from '../../shared/fonts';
import { readNumber } from '../../shared/read-number';
import { setLetters } from '../../text/commands/letter-commands';
import { SelectedLooks } from '../../text/commands/selected-looks';
import { isLine, thicknessOf } from '../outline';
import type { Shape } from '../presentation';
import type { SlideSession } from '../slide-session';
import type { SlideView } from '../slide-view';
import { takeText } from '../writing/writing-answers';

const colours = { ...paleColours, ...strongColours };
/** Texts without a colour of their own can be read on any ground. */
const textColourOn = (ground: string): string | undefined =>
  Object.values(strongColours).includes(ground) ? '#ffffff' : strongColours.Ink;
/** Of lines, in points. */
const thicknesses = [0.5, 1, 1.5, 2.25, 3, 4.5, 6];

/** How the selected shape and its text look, and the slide while nothing is selected. */
export class SlideSidebar extends Sidebar<SlideSession, SlideView> {
  protected override get selection(): string {
    // The order of these checks counts: a line remains a line even while there is writing in the
    // view, just as in describeFields.
    const shape = this.session.shapeSelectedIn(this.view);
    // A picture has no colours of its own.
    if (!shape || shape.picture) return 'slide';
    if (isLine(shape)) return 'line';
    return this.view.writing ? 'text' : 'shape';
  }

  protected override describeFields(): Record<string, Widget> {
    const { session, view } = this;
    const shape = session.shapeSelectedIn(view);
    // A slide without a background of its own is shown as white.
    const background = session.slides[view.part]?.background ?? '#ffffff';
    if (!shape || shape.picture) return { background: colourChoice('background', background, colours) };
    const fill = colourChoice('fill', shape.fill, colours);
    const { writing } = view;
    if (isLine(shape)) {
      const entries = thicknesses.map((points) => writeNumber(view.language, points));
      // Shapes keep their thickness in twentieths of a point, so 45 is shown as 2.25. onChange
      // multiplies by 20 again.
      const thickness = writeNumber(view.language, thicknessOf(shape) / 20);
      return { fill, thickness: listBox('thickness', entries, thickness) };
    }
    if (!writing) return { fill };
    // Reads the looks from the writer and not from the shape, so they are those of the selected
    // letters.
    const looks = new SelectedLooks(writing, writing.writer);
    const size = writeNumber(view.language, looks.ofLetters('size'));
    return {
      font: listBox('fontnamecombobox', fontNames, looks.ofLetters('font')),
      size: listBox('fontsizecombobox', fontSizes, size),
      fill,
    };
  }

  protected override describePanels(): Widget[] {
    const { font, size, fill, background, thickness } = this.describeFields();
    // Only lines have a thickness, which is how they are told from other shapes that have a fill.
    if (fill && thickness) return [panel('Line', '', fill, row(label('Width'), thickness), lineTools)];
    return [
      ...(font && size ? describeTextPanels(font, size) : []),
      ...(fill ? [panel('Fill', '', fill)] : []),
      ...(background ? [panel('Background', '', background)] : []),
    ];
  }

  protected override onPress({ id }: WidgetEvent): void {
    // The popup names this same id as its parent, so the two have to stay alike.
    if (id === lineTools.id) togglePopup(new LineStyles(this.session, this.view));
  }

  protected override onChange(id: string): void {
    const { session, view } = this;
    const value = this.textOf(id);
    const { writing } = view;
    if (id === 'background') {
      // A plain colour replaces a background picture, which would otherwise remain in the slide.
      // The text colour changes with it: white on one of the strong colours, and Ink on all
      // others. All of this is a single edit.
      session.edit(view, (editor) => {
        const slide = editor.slides[view.part];
        if (slide)
          editor.changeSlide(view.part, {
            ...slide,
            background: value,
            backgroundPicture: undefined,
            color: textColourOn(value),
          });
      });
    } else if (id === 'thickness')
      session.placeShape(view, (shape) => ({ ...shape, thickness: readNumber(value) * 20 }));
    else if (id === 'fill')
      session.placeShape(view, (shape) => ({
        ...shape,
        fill: value,
        ...(!isLine(shape) && { color: textColourOn(value) }),
      }));
    else if (writing) {
      // What is left by now are the two text fields, so any id but that of the fonts is taken as a
      // size.
      const letters = id === 'fontnamecombobox' ? { font: value } : { size: readSize(value) };
      setLetters(writing, writing.writer, letters);
      // setLetters changes only the text in the writer, and this brings it into the slide, so it
      // has to come second.
      takeText(session, view);
    }
    this.refresh(id);
  }
}

const lineTools: Widget = {
  type: 'toolbox',
  id: 'linetools',
  children: [{ ...tool('XLineStyle'), dropdown: true }],
};

/**
 * The keys are both label and id of the buttons, and onPress looks them up again. The unbroken
 * line stands for undefined, which takes the dashes off.
 */
const lineStyles: Record<string, Shape['dashes']> = {
  '———': undefined,
  '– – –': 'dashes',
  '· · · · ·': 'dots',
};

class LineStyles extends Popup<SlideSession, SlideView> {
  protected override readonly opener = { popupParent: 'linetools', clickToClose: '.vyn:XLineStyle' };

  protected override describe(): Widget {
    return row(...Object.keys(lineStyles).map((text) => button(text, text)));
  }

  protected override onPress({ id }: WidgetEvent): void {
    // Changes the shape before closing. Since the popup closes at once, each opening allows one
    // choice.
    this.session.placeShape(this.view, (shape) => ({ ...shape, dashes: lineStyles[id] }));
    this.close();
  }
}

/**
 * Used only when font and size exist, that is while a text is being written. The paragraph tools
 * are plain commands and so need no case in onChange.
 */
function describeTextPanels(font: Widget, size: Widget): Widget[] {
  return [
    textPanel(font, size),
    panel(
      'Paragraph',
      '.vyn:ParagraphDialog',
      tools('aligntools', 'LeftPara', 'CenterPara', 'RightPara', 'JustifyPara'),
      tools('listtools', 'DefaultBullet', 'DefaultNumbering', 'DecrementIndent', 'IncrementIndent'),
    ),
  ];
}
