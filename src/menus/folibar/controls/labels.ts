import type { WidgetBuilder } from '../../../dialogs/builder';

/** Where the labels of the tools are that `build` makes. */
export type LabelPlace = 'beside' | 'below';

export function withLabels<Result>(
  { options }: WidgetBuilder,
  place: LabelPlace,
  build: () => Result,
): Result {
  const before = { ...options };
  options.noLabelsForVynButtons = place !== 'below';
  options.useInLineLabelsForVynButtons = place === 'beside';
  try {
    return build();
  } finally {
    Object.assign(options, before);
  }
}
