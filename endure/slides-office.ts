import { locate } from '../e2e/slide-places';
import type { Office } from './desk';
import { TextDesk } from './text-desk';
import { type Paragraph, textOf } from './text-office';

const box = { x: 1000, y: 1000, width: 12_000, height: 6000 };

/** Each user has a slide with a box for text. */
export const slidesOffice: Office<string> = {
  documentName: 'Talk.slides',
  isForPhones: true,

  createFile: (userCount) =>
    JSON.stringify({
      slides: Array.from({ length: userCount }, () => ({
        shapes: [{ kind: 'text', ...box, size: 80, text: 'x' }],
      })),
    }),

  createDesk: (user, place) => new Slide(user, place),

  readFile(file) {
    const { slides } = JSON.parse(file) as { slides: { shapes: { text?: string | Paragraph[] }[] }[] };
    return slides.map(({ shapes: [shape] }) => {
      const { text = '' } = shape!;
      return typeof text === 'string' ? text : text.map(textOf).join('\n');
    });
  },
};

class Slide extends TextDesk {
  override async sitDown(contents: readonly string[]): Promise<void> {
    const { page } = this.user;
    await this.stepBack();
    await page.mouse.dblclick(...(await locate(page, [box.x + 200, box.y + 200])));
    await page.locator('.blinking-cursor').waitFor();
    if (contents[this.place] === '') {
      await this.user.press('Control+a');
      await this.user.press('Backspace');
    } else await this.user.press('Control+Home');
  }

  override async stepBack(): Promise<void> {
    const { page } = this.user;
    await this.user.press('Escape');
    await this.user.press('Escape');
    await page.locator('.preview-img').nth(this.place).click();
    await page.waitForFunction((part) => mivo.Map.THIS!._docLayer!.selectedPart === part, this.place);
  }
}
