/** The languages that the help has pictures of its own for, besides English. */
export const pictureLanguages: readonly string[] = ['fr', 'it', 'de', 'es', 'pt-BR'];
