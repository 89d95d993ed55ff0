/** What one can draw. The core's commands and our icons have their names from the same two parts. */
export interface ShapeGroup {
  /**
   * Already translated; the grid shows it as the heading above the shapes.
   */
  name: string;
  shapes: Shape[];
}

export interface Shape {
  icon: string;
  /**
   * The full command with its ".vyn:" in front, ready to be sent without arguments.
   */
  command: string;
  name: string;
}

export type ShapePicker = 'insertshapes' | 'insertconnectors';

/** Texts are translated when a picker first opens. */
export function listShapes(picker: ShapePicker): ShapeGroup[] {
  // The connectors are a single group, yet come as a list too, so that callers can treat both
  // pickers alike. The names are translated on each call, not when the module loads.
  return picker === 'insertconnectors' ? [connectors()] : groups.map(createGroup);
}

/** Each shape by the core's name; where that makes no good English, ours stands behind a colon. */
const groups: [name: () => string, prefix: string, shapes: string][] = [
  [
    () => _('Basic Shapes'),
    'BasicShapes',
    `rectangle round-rectangle:Rounded_rectangle quadrat:Square round-quadrat:Rounded_square circle ellipse
    circle-pie:Circle_segment isosceles-triangle right-triangle trapezoid diamond parallelogram pentagon hexagon octagon
    cross ring block-arc can:Cylinder cube paper:Folded_corner frame`,
  ],
  [
    () => _('Symbol Shapes'),
    'SymbolShapes',
    `smiley sun moon lightning heart flower cloud forbidden puzzle bracket-pair left-bracket right-bracket brace-pair
    left-brace right-brace quad-bevel:Square_bevel octagon-bevel diamond-bevel`,
  ],
  [
    () => _('Block Arrows'),
    'ArrowShapes',
    `left-arrow right-arrow up-arrow down-arrow left-right-arrow up-down-arrow up-right-arrow up-right-down-arrow
    quad-arrow:Four-way_arrow corner-right-arrow split-arrow striped-right-arrow notched-right-arrow pentagon-right
    chevron right-arrow-callout left-arrow-callout up-arrow-callout down-arrow-callout left-right-arrow-callout
    up-down-arrow-callout up-right-arrow-callout quad-arrow-callout:Four-way_arrow_callout circular-arrow
    split-round-arrow s-sharped-arrow:S-shaped_arrow`,
  ],
  [
    () => _('Stars and Banners'),
    'StarShapes',
    `bang:Explosion star4:4-point_star star5:5-point_star star6:6-point_star star8:8-point_star star12:12-point_star
    star24:24-point_star concave-star6:6-point_star,_concave vertical-scroll horizontal-scroll signet doorplate`,
  ],
  [
    () => _('Callouts'),
    'CalloutShapes',
    `rectangular-callout round-rectangular-callout:Rounded_rectangular_callout round-callout cloud-callout
    line-callout-1 line-callout-2 line-callout-3`,
  ],
  [
    () => _('Flowchart'),
    'FlowchartShapes',
    `flowchart-process:Process flowchart-alternate-process:Alternate_process flowchart-decision:Decision
    flowchart-data:Data flowchart-predefined-process:Predefined_process
    flowchart-internal-storage:Internal_storage flowchart-document:Document flowchart-multidocument:Multidocument
    flowchart-terminator:Terminator flowchart-preparation:Preparation flowchart-manual-input:Manual_input
    flowchart-manual-operation:Manual_operation flowchart-connector:Connector
    flowchart-off-page-connector:Off-page_connector flowchart-card:Card flowchart-punched-tape:Punched_tape
    flowchart-summing-junction:Summing_junction flowchart-or:Or flowchart-collate:Collate flowchart-sort:Sort
    flowchart-extract:Extract flowchart-merge:Merge flowchart-stored-data:Stored_data flowchart-delay:Delay
    flowchart-sequential-access:Sequential_access flowchart-magnetic-disk:Magnetic_disk
    flowchart-direct-access-storage:Direct_access_storage flowchart-display:Display`,
  ],
];

/**
 * Takes one row of the table above. The prefix serves twice: as it stands in the command, and in
 * small letters in the icon. "round-rectangle:Rounded_rectangle" under "BasicShapes" gives the
 * command ".vyn:BasicShapes.round-rectangle", the icon "basicshapes_round-rectangle" and the name
 * "Rounded rectangle".
 */
function createGroup([name, prefix, shapes]: (typeof groups)[number]): ShapeGroup {
  return {
    name: name(),
    shapes: shapes.split(/\s+/).map((entry) => {
      // Without a colon the English comes from the core's name: "left-arrow-callout" becomes "left
      // arrow callout". Behind a colon hyphens stay and only underscores turn into blanks, so
      // "4-point_star" reads "4-point star". A blank can't be written directly, as it would end
      // the entry.
      const [shape = '', english = shape.replaceAll('-', ' ')] = entry.split(':');
      // Uses the part before the colon, so the English may be reworded without touching the
      // command or the icon.
      const command = `.vyn:${prefix}.${shape}`;
      // The smiley also stands for its group.
      const icon = shape === 'smiley' ? 'symbolshapes' : `${prefix.toLowerCase()}_${shape}`;
      // The finished English name is what gets translated. Whoever changes an entry's wording also
      // changes the text that translations are looked up by.
      return { command, icon, name: _(capitalised(english.replaceAll('_', ' '))) };
    }),
  };
}

/**
 * These don't fit the table: their commands have no prefix with a dot, and their names can't be
 * derived from the commands.
 */
function connectors(): ShapeGroup {
  // The first part goes into the command exactly as written, and in small letters into the icon:
  // "ConnectorLine" gives ".vyn:ConnectorLine" and "connectors_connectorline".
  const shapes: [command: string, name: string][] = [
    ['Connector', _('Connector')],
    ['ConnectorArrows', _('Connector with arrows')],
    ['ConnectorArrowEnd', _('Connector ends with arrow')],
    ['ConnectorLineArrowEnd', _('Straight connector ends with arrow')],
    ['ConnectorCurveArrowEnd', _('Curved connector ends with arrow')],
    ['ConnectorLinesArrowEnd', _('Line connector ends with arrow')],
    ['ConnectorLine', _('Straight connector')],
    ['ConnectorCurve', _('Curved connector')],
    ['ConnectorLines', _('Line connector')],
    ['ConnectorLineArrows', _('Straight connector with arrows')],
    ['ConnectorCurvearrows', _('Curved connector with arrows')],
  ];
  return {
    name: _('Connectors'),
    shapes: shapes.map(([command, name]) => ({
      command: `.vyn:${command}`,
      icon: `connectors_${command.toLowerCase()}`,
      name,
    })),
  };
}

function capitalised(text: string): string {
  // Only the first letter changes, so capitals further on survive. An empty text stays empty,
  // because charAt(0) then gives an empty string.
  return text.charAt(0).toUpperCase() + text.slice(1);
}
