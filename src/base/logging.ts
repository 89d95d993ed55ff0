export type ConsoleWrapper = Pick<
  Console,
  'error' | 'warn' | 'info' | 'debug' | 'trace' | 'log' | 'assert' | 'time' | 'timeEnd' | 'group' | 'groupEnd'
>;
