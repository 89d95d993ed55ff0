// Opens the document of "WOPISrc" or "file_path" in the editor, as a host page does: the token goes in a form.
const parameters = new URLSearchParams(location.search);
const source =
  parameters.get('WOPISrc') ??
  `${location.protocol}//${location.host}/wopi/files/${(parameters.get('file_path') ?? '').slice(1)}`;
parameters.delete(parameters.has('WOPISrc') ? 'WOPISrc' : 'file_path');

const form = document.getElementById('form');
form.elements.access_token.value = settings.accessToken;
form.action = addressOfEditor(`?WOPISrc=${encodeURIComponent(source)}&${parameters}`);
form.submit();
