/*
 * Lists the tools of the File tab for one kind of document. fileTab puts the host's choices first,
 * then the download entries, which downloads builds from the table of formats. What a flag rules
 * out stays in the list as a falsy item, until isShown filters it out where the list becomes the
 * children of a container. The flags are read while the list is made, so a later change does not
 * alter a finished list.
 */
import type { DocumentType } from '../../../document/document-layer';
import type { DocumentMap } from '../../../map/map';
import { action, bigAction, column, type Item, label, row, toolbox, toolsOf } from './nodes';

/** By columns. The host page lists the names, too. */
const formats: Record<DocumentType, () => [ending: string, name: string][][]> = {
  // A function for each kind, so that _() runs when the File tab is made and not when the module
  // loads.
  text: () => [
    [
      ['odt', _('ODF Text Document (.odt)')],
      ['rtf', _('Rich Text (.rtf)')],
    ],
    [
      ['doc', _('Word 2003 Document (.doc)')],
      ['docx', _('Word Document (.docx)')],
    ],
    [
      ['pdf', _('PDF Document (.pdf)')],
      ['epub', _('EPUB Document (.epub)')],
    ],
  ],
  spreadsheet: () => [
    [
      ['ods', _('ODF Spreadsheet (.ods)')],
      ['csv', _('CSV File (.csv)')],
    ],
    [
      ['xls', _('Excel 2003 Spreadsheet (.xls)')],
      ['xlsx', _('Excel Spreadsheet (.xlsx)')],
    ],
    [['pdf', _('PDF Document (.pdf)')]],
  ],
  presentation: () => [
    [
      ['odp', _('ODF Presentation (.odp)')],
      ['odg', _('ODF Drawing (.odg)')],
    ],
    [
      ['ppt', _('PowerPoint 2003 Presentation (.ppt)')],
      ['pptx', _('PowerPoint Presentation (.pptx)')],
    ],
    [['pdf', _('PDF Document (.pdf)')]],
  ],
  drawing: () => [
    [
      ['odg', _('ODF Drawing (.odg)')],
      ['png', _('Image (.png)')],
    ],
    [['pdf', _('PDF Document (.pdf)')]],
  ],
};

/** What the host allows at the moment when the tabs are made. */
export function fileTab({ wopi }: DocumentMap, kind: DocumentType): Item[] {
  // Drawings use the words of presentations.
  const { big } = toolsOf(kind === 'drawing' ? 'presentation' : kind);
  // Only the string 'false' takes the button away; an unset value leaves it in place.
  const mayHaveMacros = kind !== 'drawing' && globalThis.enableMacrosExecution !== 'false';
  return [
    !wopi.HideSaveOption && toolbox([big('Save', { id: 'file-save', text: _('Save') })]),
    !wopi.UserCanNotWriteRelative && big('SaveAs*', { id: 'file-saveas' }),
    column(
      [
        wopi.EnableShare && action('ShareAs', _('Share')),
        Boolean(Params.revHistoryEnabled) && action('Rev-History', _('See history')),
      ],
      'file-shareas-rev-history',
    ),
    !wopi.HidePrintOption && big('Print*', { id: 'print' }),
    mayHaveMacros && toolbox([big('RunMacro', { id: 'runmacro', text: label('RunMacro', 'text') })]),
    ...(kind !== 'drawing' && globalThis.groupDownloadAsForFb
      ? [row([action('downloadas', _('Download'))], 'downloadas-container'), ...repair(kind)]
      : downloads(kind)),
  ];
}

function downloads(kind: DocumentType): Item[] {
  // The ending becomes part of the id: 'ods' gives downloadas-ods. The arrays are new, so adding
  // Repair to one below is harmless.
  const columns = formats[kind]().map((entries) =>
    entries.map(([ending, name]) => action(`downloadas-${ending}`, name)),
  );
  if (kind === 'text') return [...columns.map((items) => column(items)), ...repair(kind)];
  // Host pages know the columns by what they offer.
  const ids = columns.map((items) => ['file', ...items.map(({ id }) => id)].join('-'));
  // The last column has room for it.
  columns.at(-1)?.push(action('repair', _('Repair')));
  // The ids were joined before Repair was added, so the first column of a spreadsheet is
  // file-downloadas-ods-downloadas-csv and none of them mentions repair.
  return columns.map((items, index) => column(items, ids[index]));
}

function repair(kind: DocumentType): Item[] {
  // Reached only when the downloads are grouped into one entry, since downloads adds Repair to the
  // last column itself.
  if (kind !== 'text') return [column([action('repair', _('Repair'))])];
  if (!document.getElementById('document-signing-bar')) return [bigAction('repair', _('Repair'))];
  return [column([action('repair', _('Repair')), action('signdocument', _('Sign document'))])];
}
