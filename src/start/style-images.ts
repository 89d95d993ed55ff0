/** Behind the polling channel, relative image addresses in style sheets must name the sheet's own folder. */
export function rebaseStyleImages(): void {
  // Inline sheets have no address, hence no folder to point at.
  for (const sheet of document.styleSheets) if (sheet.href) rebaseSheet(sheet, sheet.href);
}

function rebaseSheet(sheet: CSSStyleSheet, address: string): void {
  const folder = address.slice(0, address.lastIndexOf('/'));
  try {
    // Browsers throw when a script reads the rules of a sheet from another origin. Catching that
    // here, per sheet, lets the others still be rebased.
    rebaseRules(sheet.cssRules, `url("${folder}/images/`);
  } catch {
    app.console.log(`Missing CSS from ${address}`);
  }
}

function rebaseRules(rules: CSSRuleList, prefix: string): void {
  for (const rule of rules) {
    if (rule instanceof CSSStyleRule) rebaseStyle(rule.style, prefix);
    else if (rule instanceof CSSGroupingRule) rebaseRules(rule.cssRules, prefix);
  }
}

/**
 * Browsers give addresses back in double quotes, however the sheet wrote them.
 */
const relativePrefix = 'url("images/';

function rebaseStyle(style: CSSStyleDeclaration, prefix: string): void {
  const image = style.backgroundImage;
  if (!image.startsWith(relativePrefix)) return;
  // Setting a property without its priority would drop `!important`, and another rule could then
  // win.
  const priority = style.getPropertyPriority('background-image');
  style.setProperty('background-image', prefix + image.slice(relativePrefix.length), priority);
}
