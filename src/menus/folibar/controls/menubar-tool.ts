/*
 * Builds a toolbar button out of the id of a menu entry. The visibility of that entry decides
 * whether there is a button, and a click runs the action with the id. Only `downloadas` differs:
 * it opens a menu of formats for the type of the document, and the id of the chosen format is run
 * as an action.
 */
import type { BuildWidget, LabelPlace } from '../../../dialogs/builder';
import { buildToolButton } from '../../../dialogs/widgets/tool-button';
import { openToolMenu } from '../../../dialogs/widgets/tool-menu';
import type { DocumentType } from '../../../document/document-layer';
import { runAction } from '../../../frame/page-actions';
import { downloads } from '../../common-menus';
import { isVisible } from '../../entry-visibility';

const endings: Record<DocumentType, string[]> = {
  text: ['odt', 'rtf', 'docx', 'doc', 'epub', 'pdf'],
  spreadsheet: ['ods', 'xlsx', 'xls', 'csv', 'pdf'],
  presentation: ['odp', 'odg', 'pptx', 'ppt', 'pdf'],
  drawing: [],
};

/** A button that does what the menu entry with its id does. */
export function menubarTool(labels: LabelPlace): BuildWidget {
  return (parent, node, builder) => {
    const { map } = builder;
    const { id = '', text = '' } = node;
    const isGroup = id === 'downloadas';
    if (isGroup && map.wopi.HideExportOption) return false;
    if (!isVisible(map, { type: 'action', id, name: text })) return false;
    // The button is built from the node, so the id has to be there as its command beforehand.
    node.command = id;
    const { face } = builder.withLabels(labels, () =>
      buildToolButton(parent, node, builder, {
        hasDropdownArrow: isGroup,
        onClick: () => {
          if (!isGroup) return runAction(map, { id });
          const entries = downloads(endings[map.docLayer?.docType ?? 'text']);
          openToolMenu(
            map,
            face,
            entries.map((entry) => {
              // The list may hold something other than objects; that gets an empty id and name.
              const { id: format = '', name = '' } = typeof entry === 'object' ? entry : {};
              return { id: format, icon: format, text: name };
            }),
            (format) => runAction(map, { id: format }),
          );
        },
      }),
    );
    if (isGroup) face.ariaHasPopup = 'menu';
    return false;
  };
}
