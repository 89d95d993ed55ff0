/**
 * Offers the token from the settings in a form and, on submit, puts both fields, encoded, into the
 * address it goes to.
 */
const request = document.getElementById('request');
const { access_token: token, file_path: path } = request.elements;
token.value = settings.accessToken;
request.addEventListener('submit', () => {
  const parameters = `access_token=${encodeURIComponent(token.value)}&file_path=${encodePath(path.value)}`;
  request.action = addressOfEditor(`?${parameters}&NotWOPIButIframe=true`);
});
if (location.protocol === 'file:') complainAboutUsage();
