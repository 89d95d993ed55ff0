/*
 * Builds the menus of presentations and drawings, where the kind decides which rows and names
 * differ. Rows for presentations alone are spread in from an array that is empty for drawings.
 * Names are looked up through _VYN while a function runs, often in the wording for presentations
 * even when the menu is for a drawing.
 */
import type { Command, MenuRow } from './menu-definition';
import {
  insertComment,
  insertFieldOnSlides,
  insertLink,
  insertPicture,
  namedAsInPresentations,
  runMacro,
  slideEntries,
  spelling,
} from './shared-entries';

/** The menus that only presentations and drawings have. Most of them differ in little. */

type Kind = 'presentation' | 'drawing';

/**
 * Serves single rows that namedAsInPresentations cannot make, since they are actions or menus, or
 * take their name from another command than their own.
 */
const nameInPresentations = (command: Command): string => _VYN(command, 'presentation');

export function insertMenu(kind: Kind): MenuRow {
  const isPresentation = kind === 'presentation';
  const drawnTexts: MenuRow[] = ['.vyn:FontworkGalleryFloater', '.vyn:DrawText', '.vyn:VerticalText'];
  // The line belongs to the group. If it stood in the menu itself, a drawing would have two lines
  // in a row before its fields.
  const headerAndFooter: MenuRow[] = ['.vyn:HeaderAndFooter', '-'];
  return {
    type: 'menu',
    id: 'insert',
    label: '.vyn:InsertMenu',
    menu: [
      ...insertPicture(),
      { type: 'action', id: 'selectbackground', name: nameInPresentations('.vyn:SelectBackground') },
      insertComment,
      '.vyn:InsertObjectChart',
      ...(isPresentation ? drawnTexts : []),
      '-',
      insertLink,
      '-',
      '.vyn:InsertSymbol',
      '-',
      ...(isPresentation ? headerAndFooter : []),
      insertFieldOnSlides(kind, '-'),
    ],
  };
}

export function formatMenu(kind: Kind): MenuRow {
  // This chooses the name only; the row keeps the command PageSetup for both kinds.
  const setup = kind === 'presentation' ? '.vyn:SlideSetup' : '.vyn:PageSetup';
  return {
    type: 'menu',
    id: 'format',
    label: '.vyn:FormatMenu',
    menu: [
      '.vyn:FontDialog',
      '.vyn:ParagraphDialog',
      { vyn: '.vyn:PageSetup', name: nameInPresentations(setup) },
      '-',
      '.vyn:TransformDialog',
      '.vyn:FormatLine',
      '.vyn:FormatArea',
      '-',
      '.vyn:OutlineBullet',
    ],
  };
}

export function tableMenu(kind: Kind): MenuRow {
  // Spreading false adds nothing, so the table menu of a drawing has no id property at all.
  return {
    type: 'menu',
    ...(kind === 'presentation' && { id: 'table' }),
    label: '.vyn:TableMenu',
    menu: [
      { vyn: '.vyn:InsertTable', name: _VYN('.vyn:InsertTable', 'text') },
      {
        type: 'menu',
        label: '.vyn:TableInsertMenu',
        menu: [
          ...namedAsInPresentations('.vyn:InsertRowsBefore', '.vyn:InsertRowsAfter'),
          '-',
          ...namedAsInPresentations('.vyn:InsertColumnsBefore', '.vyn:InsertColumnsAfter'),
        ],
      },
      {
        type: 'menu',
        label: '.vyn:TableDeleteMenu',
        menu: namedAsInPresentations('.vyn:DeleteRows', '.vyn:DeleteColumns', '.vyn:DeleteTable'),
      },
      {
        type: 'menu',
        name: _VYN('.vyn:TableSelectMenu', 'text'),
        menu: namedAsInPresentations('.vyn:SelectTable', '.vyn:EntireRow', '.vyn:EntireColumn'),
      },
      ...namedAsInPresentations('.vyn:MergeCells', '.vyn:TableDialog'),
    ],
  };
}

export function slideMenu(): MenuRow {
  // The separator is an object because a plain '-' could not carry an id.
  return {
    type: 'menu',
    id: 'slide',
    label: '.vyn:SlideMenu',
    menu: [
      ...slideEntries('presentation'),
      { type: 'separator', id: 'fullscreen-presentation-separator' },
      { type: 'action', id: 'fullscreen-presentation', name: _('Fullscreen presentation') },
      { type: 'action', id: 'presentation-currentslide', name: _('Present current slide') },
    ],
  };
}

export function pageMenu(): MenuRow {
  return {
    type: 'menu',
    name: nameInPresentations('.vyn:PageMenu'),
    menu: slideEntries('drawing'),
  };
}

export function toolsMenu(kind: Kind): MenuRow {
  // The line comes with the macro entry, so the menu of a drawing ends after the three rows of
  // spelling(), while that of a presentation has five.
  const macros: MenuRow[] = ['-', runMacro];
  return {
    type: 'menu',
    id: 'tools',
    label: '.vyn:ToolsMenu',
    menu: [...spelling(), ...(kind === 'presentation' ? macros : [])],
  };
}
