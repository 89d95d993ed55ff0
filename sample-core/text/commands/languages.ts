/** The languages that a text can be marked with, by their codes. */
export const languages: Record<string, string> = {
  'en-US': 'English (USA)',
  'en-GB': 'English (UK)',
  'fr-FR': 'French (France)',
  'de-DE': 'German (Germany)',
  'it-IT': 'Italian',
  'es-ES': 'Spanish (Spain)',
};
