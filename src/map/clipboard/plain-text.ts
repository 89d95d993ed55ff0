/** The text of HTML from anywhere. The document in which we read it loads nothing and runs nothing. */
export function stripHTML(html: string): string {
  const content = document.implementation.createHTMLDocument('').createElement('div');
  content.innerHTML = html;
  for (const style of content.querySelectorAll('style')) style.remove();
  return content.textContent.trim();
}
