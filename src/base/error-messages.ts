export interface ErrorMessages {
  storage: Record<string, string>;
}
