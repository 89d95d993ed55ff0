/** The script on the server that each form runs. Its fields become the arguments. */
const scripts = {
  'cell-colour-form': ['CellColour.py', 'SetCellColour'],
  'get-named-ranges-form': ['NamedRanges.py', 'GetNamedRanges'],
  'add-named-range-form': ['NamedRanges.py', 'AddNamedRange'],
  'delete-named-range-form': ['NamedRanges.py', 'DeleteNamedRange'],
};

/** Where the next answer goes. */
let result;

// The arguments are read at each submit, so they are what the fields hold at that moment.
for (const [id, [ScriptFile, name]] of Object.entries(scripts)) {
  const form = document.getElementById(id);
  form.addEventListener('submit', (event) => {
    event.preventDefault();
    // The handler of answers looks at nothing that names a form, so an answer lands in the form
    // submitted last.
    result = form.elements.result;
    result.value = '';
    post({
      MessageId: 'CallPythonScript',
      SendTime: Date.now(),
      ScriptFile,
      Function: name,
      Values: readArguments(form),
    });
  });
}

/**
 * Named fields other than the result become arguments: a number field Row with "3" gives Row: {
 * type: 'long', value: 3 }. An empty number field counts as 0.
 */
function readArguments(form) {
  const fields = [...form.elements].filter((field) => field.name && field !== form.elements.result);
  return Object.fromEntries(
    fields.map(({ name, type, value }) => [
      name,
      type === 'number' ? { type: 'long', value: Number(value) } : { type: 'string', value },
    ]),
  );
}

listenToEditor({
  'CallPythonScript-Result': ({ success, result: answer }) => {
    if (!result) return;
    const value = answer?.value ?? answer ?? '';
    const text = typeof value === 'string' ? value : JSON.stringify(value, null, 2);
    // An answer of 0 has become "0" by now and is shown. An empty or missing one leaves no text,
    // so success decides the word.
    result.value = text || (success ? 'Done' : 'Failed');
  },
});

const server = settings.developmentServer || location.host;
const address = `${location.protocol}//${server}/browser/42/mivo.html`;
showEditor(address + framedQuery(), address + location.search);
