/**
 * Types two program lookups that give undefined when nothing is found.
 */
export function findChromium(): string | undefined;
export function findOnPath(...names: string[]): string | undefined;
