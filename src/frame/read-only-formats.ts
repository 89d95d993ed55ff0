import { openDialog } from '../kit/dialog';
import { openLastingDialog } from '../map/lasting-dialog';
import type { DocumentMap } from '../map/map';

export interface StartingFormat {
  /** Whether the file can be saved in its own format at all. */
  canEdit: boolean;
  /** The format that keeps everything, for a copy. */
  odfFormat: string;
}

/** Files of these kinds open for reading on every device, since saving them may lose what one wrote. */
const readonlyStartingFormats: Record<string, StartingFormat | undefined> = {
  txt: { canEdit: true, odfFormat: 'odt' },
  csv: { canEdit: true, odfFormat: 'ods' },
  xlsb: { canEdit: false, odfFormat: 'ods' },
};

export function startingFormatOf(fileName: string): StartingFormat | undefined {
  const extension = fileName.split('.').at(-1) ?? '';
  return Object.hasOwn(readonlyStartingFormats, extension) ? readonlyStartingFormats[extension] : undefined;
}

/** Offers to go on in a copy first. Whoever does not want that goes on with `proceed`. */
export function askForFormat(map: DocumentMap, format: StartingFormat, proceed: () => void): void {
  openDialog({
    message: _(
      'This document may contain formatting or content that cannot be saved in the current file format.',
    ),
    closesOnOverlayClick: false,
    closesOnEscape: false,
    buttons: [
      { label: format.canEdit ? _('Continue editing') : _('Continue read only'), answer: 'continue' },
      ...(map.wopi.UserCanNotWriteRelative
        ? []
        : [{ label: _('Save as ODF format'), answer: 'save', kind: 'primary' as const }]),
    ],
    onAnswer: (answer) => (answer === 'save' ? offerSaveAs(map, format.odfFormat) : proceed()),
  });
}

function offerSaveAs(map: DocumentMap, format: string): void {
  openLastingDialog(map, {
    field: {
      name: 'filename',
      type: 'text',
      label: _('Enter a file name'),
      placeholder: _('filename'),
      value: `${map.wopi.BaseFileName.replace(/\.[^.]*$/, '')}.${format}`,
    },
    buttons: [
      { label: _('Cancel'), answer: 'cancel' },
      { label: _('OK'), answer: 'save', kind: 'primary' },
    ],
    onAnswer: (answer, typedName) => {
      if (answer !== 'save' || !typedName) return;
      map.saveAs(typedName.endsWith(`.${format}`) ? typedName : `${typedName}.${format}`, format);
    },
  });
}
