/**
 * Completes an address as one types it. What leads elsewhere than to a web page stays as it is, except for scripts, which
 * would run when somebody follows the link.
 */
export function completeAddress(text: string): string {
  const isComplete = /^(#|mailto:|tel:|(?!javascript:)[a-z][a-z\d+.-]*:\/\/)/i.test(text);
  return isComplete ? text : `http://${text}`;
}
