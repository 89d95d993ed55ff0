/** The kinds of translation catalogue. Where several hold a text, the later one wins. */
export const phoneCatalogues = [
  'help-localizations.json',
  'localizations.json',
  'vyn-localizations.json',
  'qocore-localizations.json',
];

/** The server also has an integrator's own wording for commands. */
export const catalogueOrder = [...phoneCatalogues, 'vyn-localizations-override.json'];
