/** Loads the page anew, with the scripts that belong to the server we now talk to. */
export function reloadPage(): void {
  location.reload();
}
