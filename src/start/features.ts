/*
 * Gathers the operations that the feature folders define and puts them on the prototype of
 * `DocumentMap`, which makes them methods of the map. `start` in `main.ts` calls this before it
 * opens the document, so the map has them from its creation.
 */
import { commentFeatures } from '../comments/insert-comment';
import { formattingFeatures } from '../frame/bars/formatting';
import { permissionFeatures } from '../frame/permissions';
import { restrictionFeatures } from '../frame/restrictions';
import { dialogFeatures } from '../host/dialogs';
import { documentActionFeatures } from '../host/document-actions';
import { signingFeatures } from '../host/signing/map-features';
import { DocumentMap } from '../map/map';
import { navigationFeatures } from '../pages/navigation';
import { partFeatures } from '../pages/operations';
import { partSelectionFeatures } from '../slides/selected-slides';
import { previewFeatures } from '../slides/previews';
import { searchFeatures } from '../document/search';

/** Operations of the map that live in the folders of their features, each typed where it stands. */
export function addMapFeatures(): void {
  // The sources are copied in this order, so if two define the same name, the later one wins
  // without any error.
  Object.assign(
    DocumentMap.prototype,
    permissionFeatures,
    restrictionFeatures,
    dialogFeatures,
    documentActionFeatures,
    signingFeatures,
    commentFeatures,
    formattingFeatures,
    navigationFeatures,
    partFeatures,
    partSelectionFeatures,
    previewFeatures,
    searchFeatures,
  );
}
