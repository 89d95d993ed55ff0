import type { DocumentMap } from '../../map/map';

/** Loads the page anew, with the scripts that belong to the server we now talk to. */
export function reloadPage({ options }: DocumentMap): void {
  const access = Object.entries(options.docParams);
  if (access.length === 0) {
    location.reload();
    return;
  }
  // Like the host page's own form, it keeps the token out of the address. Repeating that one would bring the first token again,
  // and some browsers ask before.
  const form = document.createElement('form');
  form.method = 'post';
  form.action = location.href;
  for (const [name, value] of access) {
    const field = document.createElement('input');
    Object.assign(field, { type: 'hidden', name, value });
    form.append(field);
  }
  document.body.append(form);
  form.submit();
}
