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
    link.addEventListener('click', (event) => {
      event.preventDefault();
      onOpen(link.href);
    });
    nodes.push(document.createTextNode(text.slice(end, index)), link);
    end = index + found.length;
  }
  return [...nodes, document.createTextNode(text.slice(end))];
}
