/** The kinds of translation catalogue. Where several hold a text, the later one wins. */
export const phoneCatalogues = ['localizations.json', 'vyn-localizations.json', 'qocore-localizations.json'];

/** The server also has the texts of the help page, and an integrator's own wording for commands. */
export const catalogueOrder = [
  'help-localizations.json',
  ...phoneCatalogues,
  'vyn-localizations-override.json',
];
