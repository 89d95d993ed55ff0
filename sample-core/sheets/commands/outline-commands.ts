/*
 * Keeps an outline of nested column or row groups and folds a group by hiding what it spans. The
 * selection decides the axis; from there the new depth of each column or row is worked out, and
 * groups and hidden flags are written through the editor. Groups are stored as one list per level,
 * the outermost level first. A collapsed group and its hidden elements belong together: whoever
 * drops or opens such a group must also show its elements, or they would stay hidden with no
 * button beside them.
 */
import type { Span } from '../model/places';
import { enabledIf } from '../../shared/news';
import type { Axis, OutlineGroup } from '../model/axis';
import { Runs } from '../model/runs';
import type { AxisName } from '../model/moved-index';
import type { SheetIncoming } from '../sheet-answers';
import type { SheetSession } from '../sheet-session';
import type { SheetView } from '../sheet-view';
import { changeSelected } from './element-commands';
import { countOf, selectedSpans } from './selected-elements';
import type { CommandEntry } from './sheet-command';

/**
 * Upper bound for the depth in regroup; grouping again at this depth changes nothing.
 */
const deepestLevel = 7;

export const outlineCommands: CommandEntry[] = [
  ['.vyn:Group', { run: (session, view) => changeDepth(session, view, 1) }],
  [
    '.vyn:Ungroup',
    {
      run: (session, view) => changeDepth(session, view, -1),
      state: (session, view) => {
        const axis = axisOf(session, view);
        const { groups } = session.sheetOf(view).properties[axis];
        const spans = selectedSpans(session, view, axis);
        // One overlap between a group of some level and a selected span is enough; the group need
        // not lie wholly inside.
        return enabledIf(groups.flat().some((group) => spans.some((span) => meets(group, span))));
      },
    },
  ],
  [
    '.vyn:ClearOutline',
    {
      run: clearOutline,
      state: (session, view) => {
        const { columns, rows } = session.sheetOf(view).properties;
        return enabledIf(columns.groups.length + rows.groups.length > 0);
      },
    },
  ],
];

function clearOutline(session: SheetSession, view: SheetView): void {
  const sheet = session.sheetOf(view);
  session.edit(view, (editor) => {
    for (const axis of ['columns', 'rows'] as const) {
      // Only collapsed groups are opened, so a row hidden by hand in an open group stays hidden.
      // This goes before setGroups, which empties the list that is read here.
      for (const { start, end, isCollapsed } of sheet.properties[axis].groups.flat())
        if (isCollapsed) editor.setElements(sheet, axis, { first: start, last: end }, { hidden: false });
      editor.setGroups(sheet, axis, []);
    }
  });
}

/** The boxes and buttons beside the headers. */
export function toggleOutline({ request, session, view }: SheetIncoming): void {
  const sheet = session.sheetOf(view);
  const axis = request.textOf('type') === 'row' ? 'rows' : 'columns';
  const { groups } = sheet.properties[axis];
  const level = request.numberOf('level');
  // A negative index means the button of a whole level, anything else one group within that level.
  const index = request.numberOf('index');
  const isCollapsed = request.textOf('state') === 'hidden';
  session.edit(view, (editor) => {
    const changed = groups.map((groupsOfLevel, at) =>
      groupsOfLevel.map((group, i) => {
        // A level's button shows the levels above it and hides it with all below.
        const isMeant = index < 0 || (at === level && i === index);
        // With a negative index and level 1, groups at level 0 open while those at levels 1, 2 and
        // so on collapse.
        return isMeant ? { ...group, isCollapsed: index < 0 ? at >= level : isCollapsed } : group;
      }),
    );
    // Show first, hide afterwards: groups nest, so with 2 to 9 open and 4 to 6 collapsed inside
    // it, the other order would bring 4 to 6 back into sight.
    for (const group of changed.flat())
      editor.setElements(sheet, axis, { first: group.start, last: group.end }, { hidden: false });
    for (const group of changed.flat())
      if (group.isCollapsed)
        editor.setElements(sheet, axis, { first: group.start, last: group.end }, { hidden: true });
    editor.setGroups(sheet, axis, changed);
  });
}

/** Columns when whole columns are selected, else rows. */
function axisOf(session: SheetSession, view: SheetView): AxisName {
  const { rows } = session.sheetOf(view).properties;
  // A span as long as the sheet has rows means whole columns, so selecting the entire sheet counts
  // as columns too.
  return selectedSpans(session, view, 'rows').some((span) => countOf(span) === rows.count)
    ? 'columns'
    : 'rows';
}

function changeDepth(session: SheetSession, view: SheetView, by: 1 | -1): void {
  const axis = axisOf(session, view);
  changeSelected(session, view, axis, (editor, sheet, span) => {
    const elements = sheet.properties[axis];
    const groups = regroup(elements, span, by);
    // What was collapsed in a group that is gone would have no button to bring it back.
    const isLeft = ({ start, end }: OutlineGroup): boolean =>
      groups.flat().some((group) => group.isCollapsed && group.start === start && group.end === end);
    for (const group of elements.groups.flat())
      if (group.isCollapsed && !isLeft(group))
        editor.setElements(sheet, axis, { first: group.start, last: group.end }, { hidden: false });
    editor.setGroups(sheet, axis, groups);
  });
}

/** One level deeper, or less deep. The groups of a level are the stretches that are at least that deep. */
export function regroup({ groups, count }: Axis, { first, last }: Span, by: 1 | -1): OutlineGroup[][] {
  // Levels are flattened to one depth per element, changed there and cut into levels again. With a
  // group 2 to 5, grouping 4 to 7 gives depth 1, 2, 1 for 2 to 3, 4 to 5, 6 to 7: level 0 becomes
  // 2 to 7, level 1 becomes 4 to 5. A group stays collapsed only if one with the same start and
  // end was.
  let depths = Runs.of(count, 0);
  for (const { start, end } of groups.flat()) depths = depths.with(start, end, (depth) => depth + 1);
  depths = depths.with(first, last, (depth) => Math.max(0, Math.min(depth + by, deepestLevel)));
  // Depth 0 everywhere yields no levels at all, an empty list.
  const deepest = Math.max(...depths.all.map(({ value }) => value));
  return Array.from({ length: deepest }, (_, level) =>
    new Runs(depths.all.map((run) => ({ ...run, value: run.value > level }))).all
      .filter(({ value }) => value)
      .map(({ start, end }) => ({
        start,
        end,
        isCollapsed: groups
          .flat()
          .some((group) => group.isCollapsed && group.start === start && group.end === end),
      })),
  );
}

function meets({ start, end }: OutlineGroup, { first, last }: Span): boolean {
  // Both ends are inclusive, so 3 to 5 and 5 to 8 meet.
  return start <= last && end >= first;
}
