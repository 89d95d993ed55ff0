/**
 * Turns the buttons of a page around the framed editor into messages for it, and shows what the
 * editor answers about saving. A click looks up the button's text in `messages`, builds a list of
 * messages and posts them in order. The helpers for posting, listening and addresses are globals
 * from the script that the developer pages share, so that script and `settings` must be loaded
 * first.
 */
const textOf = (id) => document.getElementById(id).value;
/**
 * Precedes the menubar and toolbar messages on each click, besides the one that `listenToEditor`
 * posts once the document is loaded.
 */
const ready = { MessageId: 'Host_PostmessageReady' };

/** What each button says to the editor. */
const messages = {
  'Insert text': () => [
    {
      MessageId: 'CallPythonScript',
      SendTime: Date.now(),
      ScriptFile: 'InsertText.py',
      Function: 'InsertText',
      Values: { text: { type: 'string', value: textOf('source') } },
    },
  ],
  'Capitalize selected text': () => [
    {
      MessageId: 'CallPythonScript',
      SendTime: Date.now(),
      ScriptFile: 'Capitalise.py',
      Function: 'capitalisePython',
      Values: null,
    },
  ],
  Save: () => [
    {
      MessageId: 'Action_Save',
      Values: { Notify: true, ExtendedData: 'CustomFlag=Custom Value;AnotherFlag=AnotherValue' },
    },
  ],
  Close: () => [{ MessageId: 'Action_Close', Values: null }],
  'Hide Save Commands': () => showCommands('Hide', 'save'),
  'Show Save Commands': () => showCommands('Show', 'save'),
  'Hide Print Commands': () => showCommands('Hide', 'print'),
  'Show Print Commands': () => showCommands('Show', 'print'),
  'Disable default save action': () => disableSave(true),
  'Enable default save action': () => disableSave(false),
  'Reset Access-Token': () => [
    { MessageId: 'Reset_Access_Token', Values: { token: textOf('new-access-token') } },
  ],
  'Hide Menubar': () => [ready, { MessageId: 'Hide_Menubar' }],
  'Show Menubar': () => [ready, { MessageId: 'Show_Menubar' }],
  'Insert custom button': () => [
    {
      MessageId: 'Insert_Button',
      Values: {
        id: 'Save',
        imgurl: 'images/lc_save.svg',
        hint: '',
        mobile: false,
        label: 'Show additional btns via Insert_Button',
        insertBefore: 'Save',
        vynCommand: '.vyn:Save',
      },
    },
  ],
  'Compact Toolbar': () => [ready, { MessageId: 'Action_ChangeUIMode', Values: { Mode: 'classic' } }],
  'Tabbed Toolbar': () => [ready, { MessageId: 'Action_ChangeUIMode', Values: { Mode: 'folibar' } }],
};

/**
 * A command can be in a menu and on a button, so 'Hide' and 'save' give Hide_Menu_Item and
 * Hide_Button, both with the id "save".
 */
function showCommands(action, id) {
  return ['Menu_Item', 'Button'].map((what) => ({ MessageId: `${action}_${what}`, Values: { id } }));
}

function disableSave(disable) {
  return [{ MessageId: 'Disable_Default_UIAction', Values: { action: 'UI_Save', disable } }];
}

function showStatus(text) {
  document.getElementById('ModifiedStatus').textContent = text;
}

// The text of each button has to equal a key of `messages` exactly, spaces included, or the click
// throws. Since the entries are functions, fields and the time are read at the click.
for (const button of document.querySelectorAll('button'))
  button.addEventListener('click', () => messages[button.textContent]().forEach(post));
document.getElementById('new-access-token').value = settings.accessToken;

// Listens before the frame gets its address, so that no early message is missed.
listenToEditor({
  Doc_ModifiedStatus: ({ Modified }) => showStatus(Modified ? 'Modified' : 'Saved'),
  Action_Save_Resp: ({ success }) => showStatus(success ? 'Saved' : 'Error during save'),
});
// A query "?a=b" is passed on as "?a=b&NotWOPIButIframe=true".
showEditor(addressOfEditor(framedQuery()));
// The frame has its address by now, so the complaint does not keep the editor from loading.
if (location.protocol === 'file:' || !location.search) complainAboutUsage();
