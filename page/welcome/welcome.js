// The page in the welcome dialog. The editor around it translates its texts and shows it when it is ready.
const isFramed = window.parent !== window;
const texts = [...document.querySelectorAll('[data-translate="true"]')];
const keyOf = (element) => element.innerHTML.trim().replace('\n', '');
const tell = (message) => window.parent.postMessage(JSON.stringify(message), '*');
const keys = new Map(texts.map((element) => [element, keyOf(element)]));

function markActive(number) {
  for (const indicator of document.querySelectorAll('.indicators > a'))
    indicator.classList.toggle('active', indicator.id === `slide-${number}-indicator`);
}

for (const number of [1, 2]) {
  document.getElementById(`slide-${number}-button`).addEventListener('click', () => {
    markActive(number + 1);
    window.location.hash = `slide-${number + 1}`;
  });
}
document.getElementById('slide-3-button').addEventListener('click', () => {
  if (isFramed) tell({ MessageId: 'welcome-close' });
});
// The editor hears Escape only while the keyboard is with it.
window.addEventListener('keyup', ({ key }) => {
  if (isFramed && key === 'Escape') tell({ MessageId: 'welcome-close' });
});
for (const number of [1, 2, 3])
  document.getElementById(`slide-${number}-indicator`).addEventListener('click', () => markActive(number));

window.addEventListener('message', ({ source, origin, data }) => {
  if (source !== window.parent || origin !== window.location.origin || typeof data !== 'string') return;
  const { MessageId, strings } = JSON.parse(data);
  if (MessageId !== 'welcome-translate') return;
  // Nothing, where pages are files: those may not look at each other.
  const editor = window.frameElement?.ownerDocument.documentElement;
  if (editor) Object.assign(document.documentElement, { lang: editor.lang, dir: editor.dir });
  for (const [element, key] of keys) element.textContent = strings[key] || key;
  tell({ MessageId: 'welcome-show' });
});
if (isFramed)
  tell({
    MessageId: 'welcome-translate',
    strings: Object.fromEntries([...keys.values()].map((key) => [key, ''])),
  });
