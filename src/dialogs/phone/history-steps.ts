/** What the browser's history keeps of a step in the editor. */
export interface HistoryStep {
  context: string;
  level?: number;
  /** No page was there before ours. */
  isFirst?: boolean;
  number?: number;
}

/** The number of the step at which the user is. Those from before a reload are still there. */
let here: number = history.state?.number ?? 0;

export function startSteps(step: HistoryStep): void {
  history.replaceState({ ...step, number: here }, '');
}

export function addStep(step: HistoryStep, title = ''): void {
  here += 1;
  history.pushState({ ...step, number: here }, title);
}

/** Browsers tell only where a step of the user has led. Call this once for each. */
export function wasForward(step: HistoryStep | null): boolean {
  const before = here;
  here = step?.number ?? 0;
  return here > before;
}
