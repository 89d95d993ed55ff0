/*
 * Assigns builders to the commands whose tools need more than a plain button. `does`, `opens` and
 * `runs` turn a function or an action id into such a builder, and the ones written out in full
 * follow a state, send a changed command or choose between two ways. `controls` pairs them with
 * names of commands, and `commandControls` turns that list into a table keyed by the full command.
 * The builders return false whether or not they made a button.
 */
import type { BuildWidget, WidgetTable } from '../../../dialogs/builder';
import { followCommandState } from '../../../dialogs/command-states';
import { buildToolButton, setDisabled } from '../../../dialogs/widgets/tool-button';
import { createBorderGrid } from '../../../frame/bars/border-grid';
import { createShapeGrid } from '../../../frame/bars/shape-grid';
import type { ShapePicker } from '../../../frame/bars/shapes';
import { createTableGrid } from '../../../frame/bars/table-grid';
import { openOverlay } from '../../../kit/overlay';
import type { DocumentMap } from '../../../map/map';
import { isActionAvailable, runAction } from '../../../frame/page-actions';
import { openConditionalFormats } from './conditional-formats';
import { languageMenu } from './language-menu';
import { openCharacterSpacings, openLineSpacings, openPasteMenu, openPictureSources } from './tool-menus';

interface Tool {
  /** As the tab has them; the button gets an id of its own. */
  id: string;
  command: string;
}

/** These know best themselves whether they can do anything, so the core's "disabled" only changes how they look. */
const does =
  (run: (map: DocumentMap, tool: Tool) => void): BuildWidget =>
  (parent, node, builder) => {
    const { id = '', command = '' } = node;
    buildToolButton(parent, node, builder, {
      isAlwaysReady: true,
      onClick: () => run(builder.map, { id, command }),
    });
    return false;
  };

/**
 * `face` is the element that the popup is placed at. The click handler may use it although it is
 * still being assigned here, because it runs only after the button is built.
 */
const opens =
  (open: (face: HTMLElement, map: DocumentMap) => void, popup: 'menu' | 'dialog' = 'menu'): BuildWidget =>
  (parent, node, builder) => {
    const { face } = buildToolButton(parent, node, builder, {
      hasDropdownArrow: true,
      onClick: () => open(face, builder.map),
    });
    face.ariaHasPopup = popup;
    return false;
  };

/**
 * The grid is created at each click, so nothing of an earlier one is carried over.
 */
const opensGrid = (create: (map: DocumentMap) => HTMLElement): BuildWidget =>
  opens((face, map) => openOverlay(face, create(map)), 'dialog');

const opensShapes = (picker: ShapePicker): BuildWidget => opensGrid((map) => createShapeGrid(map, picker));

/** Does what the menu entry with this id does, else with that of the tool, and is there when that can be. */
const runs =
  (entryId?: string): BuildWidget =>
  (parent, node, builder) => {
    // `runs('saveas')` has its id fixed, while the row of help tools passes none, so each of them
    // takes the id of its own node.
    const id = entryId ?? node.id ?? '';
    // Availability is asked while building, not at the click. When the action cannot be done, no
    // button is made, and the result is the same false as with one.
    return isActionAvailable(builder.map, id) && does((map) => runAction(map, { id }))(parent, node, builder);
  };

const headerOrFooter: BuildWidget = (parent, node, builder) => {
  const { command = '' } = node;
  const { button } = buildToolButton(parent, node, builder, {
    onClick: () => {
      // For `.vyn:InsertPageHeader` this passes on `.vyn:InsertPageHeader?On:bool=true`, so a
      // click asks for "on" and does not toggle.
      builder.callback('toolbutton', 'click', button, `${command}?On:bool=true`);
    },
  });
  return false;
};

const saveTool: BuildWidget = (parent, node, builder) => {
  const { map } = builder;
  const { container } = buildToolButton(parent, node, builder, {
    isAlwaysReady: true,
    onClick: () => runAction(map, { id: 'save', source: 'folibar' }),
  });
  // Only the text `true` sets the class; any other state, an absent one included, takes it away.
  followCommandState(map, '.vyn:ModifiedStatus', container, (state) =>
    container.classList.toggle('savemodified', state === 'true'),
  );
  return false;
};

/** With the host's own pictures, there are two places to choose from. */
const insertPicture: BuildWidget = (parent, node, builder) => {
  const { map } = builder;
  // The choice is made while building, so a change of this setting shows only once the tool is
  // built again.
  const build = map.wopi.EnableInsertRemoteImage ? opens(openPictureSources) : runs('insertgraphic');
  return build(parent, node, builder);
};

const insertComment = does((map) => {
  // Comments belong to cells there, not to shapes.
  const isShapeSelected = map.docLayer?.docType === 'spreadsheet' && map.docLayer.graphicSelection.isAny;
  // Outside spreadsheets a selected shape does not stand in the way.
  if (!isShapeSelected) runAction(map, { id: 'insertcomment' });
});

/** It sends another command than its own, and is as ready as that one. */
const insertSymbol: BuildWidget = (parent, node, builder) => {
  const { map } = builder;
  const command = '.vyn:InsertSymbol';
  const { container } = buildToolButton(parent, node, builder, {
    isAlwaysReady: true,
    onClick: () => void map.sendVynCommand(command),
  });
  followCommandState(map, command, container, (state) => setDisabled(container, state === 'disabled'));
  return false;
};

/** The phone apps have no clipboard of the page's. There, the core does it. */
const clipboard: BuildWidget = (parent, node, builder) => {
  const { command = '' } = node;
  const { clipboard: clip } = builder.map;
  // Only Paste with a clipboard gets a menu. Without one, `onClick` below is undefined, and the
  // click is left to the button's own handling.
  if (command === '.vyn:Paste' && clip) return opens(openPasteMenu)(parent, node, builder);
  buildToolButton(parent, node, builder, {
    hasDropdownArrow: command === '.vyn:Paste',
    onClick: clip && (() => void clip.filterExecCopyPaste(command)),
  });
  return false;
};

/** What is more than a button that sends its command, by the command. */
const controls: [commands: string, control: BuildWidget][] = [
  ['HyperlinkDialog', runs('inserthyperlink')],
  ['InsertPageHeader InsertPageFooter', headerOrFooter],
  [
    'Text DrawText VerticalText',
    does((map, { command }) => void map.sendVynCommand(`${command}?CreateDirectly:bool=true`)),
  ],
  ['ShowResolvedAnnotations', does(toggleResolvedComments)],
  ['OnlineHelp ForumHelp KeyboardShortcuts ReportIssue LatestUpdates Feedback About FullScreen', runs()],
  ['InsertTable', opensGrid(createTableGrid)],
  ['BasicShapes', opensShapes('insertshapes')],
  ['ConnectorToolbox', opensShapes('insertconnectors')],
  ['ConditionalFormatMenu', opens(openConditionalFormats)],
  ['SetBorderStyle', opensGrid(createBorderGrid)],
  ['InsertGraphic', insertPicture],
  ['InsertAnnotation', insertComment],
  ['Cut Copy Paste', clipboard],
  ['CharSpacing', opens(openCharacterSpacings)],
  ['LineSpacing', opens(openLineSpacings)],
  ['CharmapControl', insertSymbol],
  ['Presentation', runs('fullscreen-presentation')],
  ['Save', saveTool],
  ['SaveAs', runs('saveas')],
  ['shareas', runs('shareas')],
  ['Print', runs('print')],
  ['rev-history', runs('rev-history')],
  ['LanguageMenu', languageMenu],
];

/**
 * `Cut Copy Paste` becomes the three keys `.vyn:Cut`, `.vyn:Copy` and `.vyn:Paste`, which share
 * one builder. If a name were listed twice, its last builder would win.
 */
export const commandControls: WidgetTable = Object.fromEntries(
  controls.flatMap(([commands, control]) =>
    commands.split(' ').map((name) => [`.vyn:${name}`, control] as const),
  ),
);

function toggleResolvedComments(map: DocumentMap): void {
  // The state may be text or a boolean, or not known yet. Whatever is not true counts as hidden,
  // so a click then shows the comments.
  const state = map.stateChangeHandler.getItemValue('.vyn:ShowResolvedAnnotations');
  map.showResolvedComments(state !== 'true' && state !== true);
}
