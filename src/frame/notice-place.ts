/**
 * Short notices lie over the document for a moment, and over nothing that is below it: the bars, the notes there with their buttons,
 * and the keyboard on the screen. The styles ask how high all that is.
 */
export function followNoticePlace(): void {
  const content = document.getElementById('main-document-content');
  if (!content) return;
  const measure = (): void => {
    const belowCssPixels = innerHeight - content.getBoundingClientRect().bottom;
    document.body.style.setProperty('--below-document', `${belowCssPixels}px`);
  };
  new ResizeObserver(measure).observe(content);
}
