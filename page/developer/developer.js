/** What the developer pages have in common. They are classic scripts, since browsers load no modules from files. */

/** The editor beside this page. */
function addressOfEditor(query = '') {
  const folder = location.pathname.replace(/[^/]*$/, '');
  return `${location.protocol}//${location.host}${folder}mivo.html${query}`;
}

/** The slashes stay, so that one can read the address. */
function encodePath(path) {
  return path.split('/').map(encodeURIComponent).join('/');
}

function framedQuery() {
  return `${location.search ? `${location.search}&` : '?'}NotWOPIButIframe=true`;
}

function complainAboutUsage() {
  document.getElementById('usage').hidden = false;
  alert('Incorrect usage, please follow the instructions at the top of this page.');
}

function showEditor(address, addressOfLink = address) {
  document.getElementById('frame').src = address;
  document.getElementById('link').href = addressOfLink;
}

function post(message) {
  window.frames[0].postMessage(JSON.stringify(message), '*');
}

/** Calls the function that belongs to the id of a message from the editor. Others may send messages, too. */
function listenToEditor(answers) {
  window.addEventListener('message', ({ source, data }) => {
    if (source !== window.frames[0]) return;
    const { MessageId, Values } = JSON.parse(data);
    if (MessageId === 'App_LoadingStatus' && Values.Status === 'Document_Loaded')
      post({ MessageId: 'Host_PostmessageReady' });
    answers[MessageId]?.(Values);
  });
}

// For the script of each page.
Object.assign(window, {
  addressOfEditor,
  encodePath,
  framedQuery,
  complainAboutUsage,
  showEditor,
  post,
  listenToEditor,
});
