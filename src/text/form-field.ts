import type { MapEvents } from '../map/events';
import type { DocumentMap } from '../map/map';
import { FormFieldButton } from './form-field-button';

/** Shows which values a field of a form takes, while the caret is in it. */
export function followFormFields(map: DocumentMap): void {
  let field: MapEvents['formfieldbutton'] | undefined;
  let button: FormFieldButton | undefined;
  const update = (): void => {
    if (button) map.removeLayer(button);
    button = undefined;
    if (field?.action !== 'show' || !map.isPermissionEdit()) return;
    button = new FormFieldButton(field);
    map.addLayer(button);
  };
  map.on('formfieldbutton', (told) => {
    field = told;
    update();
  });
  map.on('updatepermission', update);
  map.on('docloaded', ({ status }) => {
    // The core tells of the field again when the document is back.
    if (status) return;
    field = undefined;
    update();
  });
}
