const address = /\b(?:https?:\/\/|mailto:|www\.)[^\s<>"]+[^\s<>"'.,;:!?)\]}]/gi;

/** The text, with links for the addresses in it. */
export function linkAddresses(text: string, onOpen: (url: string) => void): Node[] {
  const nodes: Node[] = [];
  let end = 0;
  for (const { 0: found, index } of text.matchAll(address)) {
    const link = document.createElement('a');
    link.textContent = found;
    link.href = /^www\./i.test(found) ? `https://${found}` : found;
    link.rel = 'noopener';
    const open = (event: Event): void => {
      event.preventDefault();
      onOpen(link.href);
    };
    link.addEventListener('click', open);
    // Browsers tell so of a click with the wheel, and of the right button, which only opens their menu.
    link.addEventListener('auxclick', (event) => event.button === 1 && open(event));
    nodes.push(document.createTextNode(text.slice(end, index)), link);
    end = index + found.length;
  }
  return [...nodes, document.createTextNode(text.slice(end))];
}
