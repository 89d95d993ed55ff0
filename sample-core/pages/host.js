import { examples, scriptExample } from './host-messages.js';

const byId = (id) => document.getElementById(id);
const [frame, log, composer, question] = ['editor', 'log', 'composer', 'question'].map(byId);

// ---- The editor -----------------------------------------------------------------------------------------------

/** Under its other name, this computer is another server to the browser. */
const otherName = location.hostname === 'localhost' ? '127.0.0.1' : 'localhost';
const editorOrigin = `${location.protocol}//${otherName}:${location.port}`;
let documentName = decodeURIComponent(location.pathname.split('/').at(-1));

function openEditor() {
  byId('closed').hidden = true;
  frame.hidden = false;
  showStatus('Loading…');
  frame.src = `${editorOrigin}/hosted/${encodeURIComponent(documentName)}${location.search || '?closebutton=1'}`;
}

function showName(name) {
  documentName = name;
  byId('name').textContent = name;
  document.title = `${name} in a host page`;
  history.replaceState(null, '', `/host/${encodeURIComponent(name)}${location.search}`);
}

function showStatus(text) {
  byId('status').textContent = text;
}

function setUsable(isUsable) {
  for (const button of byId('commands').children) button.disabled = !isUsable;
}

// ---- Messages -------------------------------------------------------------------------------------------------

/** Goes as text, as most do. One with a file has to go as it is. */
function send(MessageId, Values = {}, others = {}) {
  post({ MessageId, SendTime: Date.now(), ...others, Values });
}

function post(message) {
  const hasFile = message.Values?.File instanceof File;
  frame.contentWindow.postMessage(hasFile ? message : JSON.stringify(message), editorOrigin);
  note(message, 'sent');
}

window.addEventListener('message', ({ source, origin, data }) => {
  // Anybody could send us something. Only the editor decides what happens here.
  if (source !== frame.contentWindow || origin !== editorOrigin) return;
  const message = JSON.parse(data);
  note(message, 'received');
  answers[message.MessageId]?.(message.Values);
});

/** What a portal does about what the editor says. */
const answers = {
  App_LoadingStatus({ Status }) {
    if (Status === 'Failed') showStatus('Not loaded');
    if (Status !== 'Document_Loaded') return;
    showStatus('Loaded');
    setUsable(true);
    send('Host_PostmessageReady');
  },
  Doc_ModifiedStatus: ({ Modified }) => showStatus(Modified ? 'Modified' : 'Saved'),
  Action_Save_Resp({ success, fileName, result }) {
    if (fileName) showName(fileName);
    if (!success) showStatus(`Not saved: ${result}`);
  },
  File_Rename: ({ NewName }) => showName(decodeURIComponent(NewName)),
  UI_SaveAs: saveAs,
  UI_Share: () => ask('Everybody on this computer can open it here:', location.href),
  UI_InsertGraphic: choosePicture,
  UI_Close() {
    frame.hidden = true;
    frame.src = 'about:blank';
    byId('closed').hidden = false;
    setUsable(false);
    showStatus('Closed');
  },
};

async function saveAs() {
  const Filename = await ask('Save a copy as', documentName);
  if (Filename) send('Action_SaveAs', { Filename, Notify: true });
}

function choosePicture() {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = 'image/*';
  input.addEventListener('change', () => send('Action_InsertFile', { File: input.files[0] }));
  input.click();
}

byId('cancel').addEventListener('click', () => question.close());

/** Undefined when the user would rather not. */
function ask(text, value) {
  byId('question-text').textContent = text;
  byId('answer').value = value;
  question.returnValue = '';
  question.showModal();
  byId('answer').select();
  return new Promise((resolve) => {
    question.addEventListener(
      'close',
      () => resolve(question.returnValue ? byId('answer').value : undefined),
      { once: true },
    );
  });
}

// ---- The common ones ------------------------------------------------------------------------------------------

const { ScriptFile, Function: scriptFunction, Values: scriptValues } = scriptExample;

addCommand('Save', () => send('Action_Save', { Notify: true }));
addCommand('Save as…', saveAs);
addCommand('Print', () => send('Action_Print'));
addCommand('Export as PDF', () => send('Action_Export', { Format: 'pdf' }));
addCommand('Insert a picture…', choosePicture);
addCommand('Write something', () =>
  send('CallPythonScript', scriptValues, { ScriptFile, Function: scriptFunction }),
);
addCommand('Who is here?', () => send('Get_Views'));
addCommand('Add a button', () => send('Insert_Button', examples.Insert_Button));
addSwitch('Menu bar', true, (isOn) => send(isOn ? 'Show_Menubar' : 'Hide_Menubar'));
addSwitch('Ruler', true, (isOn) => send(isOn ? 'Show_Ruler' : 'Hide_Ruler'));
addSwitch('Save button', true, (isOn) => {
  for (const what of ['Button', 'Menu_Item']) send(`${isOn ? 'Show' : 'Hide'}_${what}`, { id: 'save' });
});
addSwitch('Tabs', false, (isOn) => send('Action_ChangeUIMode', { Mode: isOn ? 'folibar' : 'classic' }));
addSwitch('Busy', false, (isOn) =>
  isOn ? send('Action_ShowBusy', examples.Action_ShowBusy) : send('Action_HideBusy'),
);

function addCommand(label, run) {
  const button = document.createElement('button');
  button.type = 'button';
  button.disabled = true;
  button.textContent = label;
  button.addEventListener('click', run);
  byId('commands').append(button);
  return button;
}

function addSwitch(label, isOn, run) {
  const button = addCommand(label, () => {
    const isPressed = button.ariaPressed !== 'true';
    button.ariaPressed = String(isPressed);
    run(isPressed);
  });
  button.ariaPressed = String(isOn);
}

// ---- Any other message ----------------------------------------------------------------------------------------

const choices = new Map([
  ...Object.entries(examples).map(([MessageId, Values]) => [MessageId, { MessageId, Values }]),
  [scriptExample.MessageId, scriptExample],
]);
byId('example').append(...[...choices.keys()].map((id) => new Option(id)));
byId('example').addEventListener('change', showExample);
byId('file').addEventListener('change', showFileName);
composer.addEventListener('submit', (event) => {
  event.preventDefault();
  const [file] = byId('file').files;
  const mistake = byId('mistake');
  try {
    const message = JSON.parse(byId('message').value);
    post(file ? { ...message, Values: { ...message.Values, File: file } } : message);
    mistake.hidden = true;
  } catch (error) {
    mistake.hidden = false;
    mistake.textContent = error.message;
  }
});

function showExample() {
  byId('message').value = JSON.stringify(choices.get(byId('example').value), null, 2);
  byId('file').value = '';
  showFileName();
}

function showFileName() {
  byId('file-name').textContent = byId('file').files[0]?.name ?? 'Add a file…';
}

// ---- Log ------------------------------------------------------------------------------------------------------

/** The newest is at the top. Who looks over one's shoulder learns no token. */
function note(message, direction) {
  const text = (value, space) => JSON.stringify(value, describe, space) ?? '';
  const entry = document.createElement('li');
  entry.className = direction;
  const details = document.createElement('details');
  const summary = document.createElement('summary');
  const gist = document.createElement('span');
  gist.className = 'gist';
  const values = document.createElement('span');
  const gistOfValues = text(message.Values);
  values.textContent = gistOfValues === '{}' ? '' : gistOfValues;
  gist.append(`${message.MessageId} `, values);
  const time = document.createElement('time');
  time.textContent = new Date().toLocaleTimeString('en-GB');
  summary.append(gist, time);
  const whole = document.createElement('pre');
  whole.textContent = text(message, 2);
  details.append(summary, whole);
  entry.append(details);
  log.prepend(entry);
}

function describe(key, value) {
  if (key === 'token') return '***';
  return value instanceof File ? `${value.name}, ${value.size} bytes` : value;
}

byId('clear').addEventListener('click', () => log.replaceChildren());

// ---- Start ----------------------------------------------------------------------------------------------------

const rights = frame.allow;
byId('allowed').addEventListener('change', ({ target }) => {
  frame.allow = target.checked ? rights : '';
  openEditor();
});
byId('reopen').addEventListener('click', openEditor);
showExample();
showName(documentName);
openEditor();
