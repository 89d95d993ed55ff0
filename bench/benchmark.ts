import type { Browser } from '@playwright/test';

export interface BenchmarkRow {
  name: string;
  value: number;
  unit: string;
  /** What to hold the value against, in the same unit: the browser's own limit where there is one. */
  besides?: { name: string; value: number };
}

export interface BenchmarkTools {
  browser: Browser;
  /** Of a short text document. */
  documentAddress: string;
}

export type Benchmark = (tools: BenchmarkTools) => Promise<BenchmarkRow[]>;

/** One slow run, for whatever reason, must not decide. */
export function median(values: number[]): number {
  const sorted = [...values].sort((one, other) => one - other);
  return sorted[Math.floor(sorted.length / 2)]!;
}
