/**
 * Keeps several documents open on one page, each in a frame of its own with a link in the list.
 * Submitting a path opens it, unless it is already there. Its index in paths ties the parts
 * together: link doc-link-0 shows frame doc-0. Frames stay in the page when another is shown, so
 * changing documents only moves two classes.
 */
const overlay = document.querySelector('.overlay');
const form = document.getElementById('form');
/** In the order of their numbers. */
const paths = [];

form.addEventListener('submit', (event) => {
  event.preventDefault();
  const { path } = form.elements;
  const wanted = path.value;
  path.value = '';
  if (paths.includes(wanted)) alert('already opened');
  else open(wanted);
});
for (const link of document.querySelectorAll('.open-doc a, .js-cancel'))
  link.addEventListener('click', (event) => {
    event.preventDefault();
    toggleOverlay();
  });

function open(path) {
  const number = paths.push(path) - 1;
  const entry = document.createElement('div');
  entry.id = `doc-link-${number}`;
  entry.className = 'link doc';
  const link = document.createElement('a');
  link.href = '#';
  // Both kinds of slash separate folders: "C:\docs\a.odt" is listed as "a.odt".
  link.textContent = path.split(/[\\/]/).at(-1);
  link.addEventListener('click', (event) => {
    event.preventDefault();
    show(number);
  });
  entry.append(link);
  document.getElementById('documents').append(entry);

  const frame = document.createElement('iframe');
  frame.id = `doc-${number}`;
  frame.title = path;
  frame.allow = 'fullscreen; clipboard-read; clipboard-write';
  frame.src = addressOfEditor(`?file_path=file://${encodePath(path)}&NotWOPIButIframe=true`);
  document.getElementById('frames').append(frame);
  show(number);
  toggleOverlay();
}

function show(number) {
  // Nothing is selected before the first document, hence the optional calls.
  document.querySelector('.doc .selected')?.classList.remove('selected');
  document.querySelector(`#doc-link-${number} a`).classList.add('selected');
  document.querySelector('iframe.opened')?.classList.remove('opened');
  document.getElementById(`doc-${number}`).classList.add('opened');
}

function toggleOverlay() {
  // Cancelling makes sense only once there is a document to go back to.
  if (paths.length > 0) document.querySelector('.js-cancel').classList.remove('hidden');
  overlay.classList.toggle('opened');
  if (overlay.classList.contains('opened')) form.elements.path.focus();
}
