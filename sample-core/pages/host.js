import { examples } from './host-messages.js';

const [frame, composer, example, text, log] = ['editor', 'composer', 'example', 'message', 'log'].map((id) =>
  document.getElementById(id),
);

/** Under its other name, this computer is another server to the browser. */
const otherName = location.hostname === 'localhost' ? '127.0.0.1' : 'localhost';
const editorOrigin = `${location.protocol}//${otherName}:${location.port}`;
const documentName = location.pathname.split('/').at(-1);

function send(message) {
  frame.contentWindow.postMessage(JSON.stringify(message), editorOrigin);
  note('→', message);
}

/** The newest is at the top. */
function note(direction, { MessageId, Values }) {
  const entry = document.createElement('li');
  entry.textContent = `${direction} ${MessageId} ${JSON.stringify(Values) ?? ''}`;
  log.prepend(entry);
}

window.addEventListener('message', ({ source, origin, data }) => {
  // Anybody could send us something. Only the editor decides what happens here.
  if (source !== frame.contentWindow || origin !== editorOrigin) return;
  const message = JSON.parse(data);
  note('←', message);
  answers[message.MessageId]?.(message.Values);
});

/** What a portal does about what the editor says. */
const answers = {
  App_LoadingStatus({ Status }) {
    if (Status === 'Document_Loaded') send({ MessageId: 'Host_PostmessageReady' });
  },
  UI_SaveAs() {
    const Filename = prompt('Save a copy as', decodeURIComponent(documentName));
    if (Filename) send({ MessageId: 'Action_SaveAs', Values: { Filename, Notify: true } });
  },
  UI_Share: () => prompt('Everybody on this computer can open it here:', location.href),
  UI_InsertGraphic() {
    const url = prompt('The address of a picture');
    if (url) send({ MessageId: 'Action_InsertGraphic', Values: { url } });
  },
  UI_Close: () => location.assign('/'),
};

composer.addEventListener('submit', (event) => {
  event.preventDefault();
  try {
    send(JSON.parse(text.value));
  } catch (error) {
    alert(error.message);
  }
});

function showExample() {
  text.value = JSON.stringify(examples[example.selectedIndex], null, 2);
}

example.append(...examples.map(({ MessageId }) => new Option(MessageId)));
example.addEventListener('change', showExample);
showExample();
frame.src = `${editorOrigin}/hosted/${documentName}${location.search || '?closebutton=1'}`;
