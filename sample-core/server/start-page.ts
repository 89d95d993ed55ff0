import { documentKinds, kindOf, titleOf } from '../document-kinds';
import type { ListedDocument } from '../library';
import { escapeMarkup } from '../protocol/html';
import { troubles } from '../troubles';

const embeddings = [
  ['/host/The%20roof%20garden.text', 'Host page', 'Speaks with the editor, and shows all that is said'],
  [
    '/browser/latest/framed.doc.html?file_path=/The%20roof%20garden.text',
    'Messages to a text',
    'Inserts text, saves, hides buttons',
  ],
  [
    '/browser/latest/framed.html?file_path=/A%20year%20at%20home.sheet',
    'Messages to a spreadsheet',
    'Runs scripts of the server',
  ],
  ['/browser/latest/multidocs.html', 'Several documents', 'Side by side in one page'],
  ['/browser/latest/debug.html?file_path=/Welcome.txt', 'Whole window', 'Posts its token in a form'],
  ['/browser/latest/load.doc.html', 'New window', 'Opens any path with a token'],
] as const;

/** Lists the documents. With the samples, there is also what one can try with them. */
export function startPage(documents: ListedDocument[], hasSamples = false): string {
  const listed = hasSamples ? documents.filter(({ name }) => !troubles.has(name)) : documents;
  const title = hasSamples ? 'Sample documents' : 'Documents';
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <title>${title}</title>
    <meta name="viewport" content="width=device-width">
    <link rel="icon" href="data:,">
    <link rel="stylesheet" href="/browser/latest/theme.css">
    <style>${styles}</style>
  </head>
  <body>
    <main>
      <h1>${title}</h1>
      <p>Open one and work on it. Open it in a second window, too, and you will see yourself at work.</p>
      ${documentKinds
        .map((kind) =>
          section(
            kind.title,
            listed.filter(({ name }) => kindOf(name) === kind),
          ),
        )
        .join('\n      ')}
      ${hasSamples ? demonstrations : ''}
    </main>
  </body>
</html>
`;
}

const demonstrations = `<h2>Embedding</h2>
      <p>These show the editor in other pages, which steer it by messages.</p>
      <ul class="troubles">
        ${embeddings.map(([address, title, about]) => link(address, title, about)).join('\n        ')}
      </ul>
      <h2>With services of others</h2>
      <p>Here the File menu can sign the document, the Help menu sends feedback, and a page tells what is new. All of it is only for show.</p>
      <ul class="troubles">
        ${link('/open/The%20roof%20garden.text?services=on', 'The roof garden', 'With signing, feedback and news')}
      </ul>
      <h2>When things go wrong</h2>
      <p>These show what users see when a document cannot be opened as it should.</p>
      <ul class="troubles">
        ${Array.from(troubles, ([name, { hint }]) => documentLink(name, hint)).join('\n        ')}
      </ul>`;

function section(title: string, documents: ListedDocument[]): string {
  if (documents.length === 0) return '';
  const links = documents.map(({ name, preview }) => documentLink(name, preview));
  return `<h2>${title}</h2>
      <ul class="documents">
        ${links.join('\n        ')}
      </ul>`;
}

function documentLink(name: string, about: string): string {
  return link(`/open/${encodeURIComponent(name)}`, titleOf(name), about);
}

function link(address: string, title: string, about: string): string {
  return `<li><a href="${escapeMarkup(address)}"><strong>${escapeMarkup(title)}</strong><span>${escapeMarkup(about)}</span></a></li>`;
}

const styles = `
  main { max-width: 60rem; margin: 0 auto; padding: 4rem 1.5rem; }
  h1 { margin: 0; font-size: 2rem; font-weight: 600; letter-spacing: -0.02em; }
  h2 { margin: 3.5rem 0 1rem; font-size: 1.15rem; font-weight: 600; }
  p { margin: 0.25rem 0 1.5rem; color: var(--faint); }
  h2 + p { margin-top: -0.75rem; }
  ul { display: grid; gap: 1rem; margin: 0; padding: 0; list-style: none; }
  a { display: block; height: 100%; border: 1px solid var(--edge); border-radius: 6px; background: var(--paper); color: inherit; text-decoration: none; }
  a:hover { border-color: var(--accent); }
  a:focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  strong { display: block; font-weight: 600; }
  span { color: var(--faint); font-size: 0.875rem; }
  .documents { grid-template-columns: repeat(auto-fill, minmax(13rem, 1fr)); }
  .documents a { min-height: 15rem; padding: 1.75rem 1.5rem; box-shadow: 0 1px 2px rgb(0 0 0 / 6%); }
  .documents span { display: -webkit-box; margin-top: 0.75rem; overflow: hidden; -webkit-box-orient: vertical; -webkit-line-clamp: 6; white-space: pre-line; }
  .troubles { grid-template-columns: repeat(auto-fill, minmax(17rem, 1fr)); gap: 0.75rem; }
  .troubles a { padding: 0.75rem 1rem; }
`;
