/** Names and values without blanks: the core splits every message at blanks. */
export type TraceArguments = Record<string, string>;

export interface CompleteTrace {
  finish(): void;
  abort(): void;
}

export type AsyncTrace = CompleteTrace;
