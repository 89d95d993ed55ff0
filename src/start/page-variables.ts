/** The server writes the variables as data, not as script, so that no value can turn into code. */
export function readPageVariables(): void {
  for (const block of document.querySelectorAll('script.page-variables'))
    Object.assign(globalThis, JSON.parse(block.textContent));
}
