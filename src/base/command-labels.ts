/** Labels by command name (without ".vyn:"), document kind and form. */
export type CommandLabels = Record<string, Record<string, { menu?: string; context?: string }>>;
