import type { Anchor, CanvasSection } from '../canvas/canvas-section';
import { CSections } from '../canvas/sections-table';
import { ColumnHeader } from './headers/column-header';
import { CornerHeader } from './headers/corner-header';
import { ColumnGroup } from './headers/column-group';
import { CornerGroup } from './headers/corner-group';
import { RowGroup } from './headers/row-group';
import { RowHeader } from './headers/row-header';
import { ScrollRail } from './scroll-rail';
import type { SheetLayer } from './sheet-layer';

interface Place {
  anchor: Anchor;
  expand?: readonly string[];
}

/** Where the sections around a sheet are, in the order in which they refer to each other. */
const places: Record<string, Record<'leftToRight' | 'rightToLeft', Place>> = {
  [CSections.HorizontalRail.name]: {
    leftToRight: { anchor: ['bottom', 'left'], expand: ['right'] },
    rightToLeft: { anchor: ['bottom', 'left'], expand: ['right'] },
  },
  [CSections.VerticalRail.name]: {
    leftToRight: { anchor: ['top', 'right'], expand: ['bottom'] },
    rightToLeft: { anchor: ['top', 'left'], expand: ['bottom'] },
  },
  [CSections.CornerGroup.name]: {
    leftToRight: { anchor: ['top', 'left'] },
    rightToLeft: { anchor: ['top', 'right'] },
  },
  [CSections.RowGroup.name]: {
    leftToRight: { anchor: [['corner group', 'bottom', 'top'], 'left'] },
    rightToLeft: { anchor: [['corner group', 'bottom', 'top'], 'right'] },
  },
  [CSections.ColumnGroup.name]: {
    leftToRight: { anchor: ['top', ['corner group', 'right', 'left']] },
    rightToLeft: { anchor: ['top', ['corner group', '-left', 'right']] },
  },
  [CSections.CornerHeader.name]: {
    leftToRight: {
      anchor: [
        ['column group', 'bottom', 'top'],
        ['row group', 'right', 'left'],
      ],
    },
    rightToLeft: {
      anchor: [
        ['column group', 'bottom', 'top'],
        ['row group', '-left', 'right'],
      ],
    },
  },
  [CSections.RowHeader.name]: {
    leftToRight: {
      anchor: [
        ['corner header', 'bottom', 'top'],
        ['row group', 'right', 'left'],
      ],
    },
    rightToLeft: {
      anchor: [
        ['corner header', 'bottom', 'top'],
        ['row group', '-left', 'right'],
      ],
    },
  },
  [CSections.ColumnHeader.name]: {
    leftToRight: {
      anchor: [
        ['column group', 'bottom', 'top'],
        ['corner header', 'right', 'left'],
      ],
      expand: ['right'],
    },
    rightToLeft: {
      anchor: [
        ['column group', 'bottom', 'top'],
        ['corner header', '-left', 'right'],
      ],
      expand: ['left'],
    },
  },
  [CSections.Tiles.name]: {
    leftToRight: {
      anchor: [
        ['column header', 'bottom', 'top'],
        ['row header', 'right', 'left'],
      ],
    },
    rightToLeft: {
      anchor: [
        ['column header', 'bottom', 'top'],
        ['row header', '-left', 'right'],
      ],
    },
  },
};

/** Puts the headers and the outline groups around the cells, and turns everything for sheets from right to left. */
export class SheetSections {
  constructor(private readonly layer: SheetLayer) {}

  private get container() {
    return this.layer.painter.sections;
  }

  private get isSheetRTL(): boolean {
    return this.layer.rtlParts.includes(this.layer.selectedPart);
  }

  get isLayoutUpToDate(): boolean {
    return this.layer.layoutIsRTL === this.isSheetRTL;
  }

  /** Once there is a geometry, which they read when they are made. */
  addHeaders(): void {
    // Phones and tablets show a bar only while it is used.
    if (mode.isDesktop())
      for (const isVertical of [false, true]) this.add(new ScrollRail(this.layer, isVertical));
    for (const Header of [CornerHeader, RowHeader, ColumnHeader]) this.add(new Header(this.layer));
  }

  /** Opens the menu of the columns or rows that are selected as a whole. False when there are none, or all are. */
  openHeaderMenu(): boolean {
    const { wholeColumnSelected, wholeRowSelected } = this.layer.map;
    if (wholeColumnSelected === wholeRowSelected) return false;
    const header = this.container.getSectionWithName(wholeColumnSelected ? 'column header' : 'row header');
    header?.openMenuOfCurrent();
    return header !== undefined;
  }

  /** Outline groups have room only in a sheet that has some. */
  addRemoveGroupSections(): void {
    const geometry = this.layer.sheetGeometry!;
    const hasRowGroups = geometry.getRowGroupLevels() > 0;
    const hasColumnGroups = geometry.getColumnGroupLevels() > 0;
    this.toggle(hasRowGroups && hasColumnGroups, CSections.CornerGroup.name, CornerGroup);
    this.toggle(hasRowGroups, CSections.RowGroup.name, RowGroup);
    this.toggle(hasColumnGroups, CSections.ColumnGroup.name, ColumnGroup);
    // A border would move what is drawn away from what lies over it.
    this.layer.elements.canvas.style.outline = `${hasColumnGroups ? 1 : 0}px solid darkgrey`;
    this.layer.elements.canvas.style.outlineOffset = '-1px';
  }

  private toggle(isWanted: boolean, name: string, Section: new (layer: SheetLayer) => CanvasSection): void {
    const isThere = this.container.doesSectionExist(name);
    if (isWanted && !isThere) this.add(new Section(this.layer));
    else if (!isWanted && isThere) this.container.removeSection(name);
  }

  /** A section that comes later takes the direction that the others have. */
  private add(section: CanvasSection): void {
    Object.assign(section, places[section.name]?.[this.layer.layoutIsRTL ? 'rightToLeft' : 'leftToRight']);
    this.container.addSection(section);
  }

  adjustForLayoutChange(): void {
    if (this.isLayoutUpToDate) return;
    const { container, isSheetRTL } = this;
    this.layer.layoutIsRTL = isSheetRTL;
    for (const [name, { leftToRight, rightToLeft }] of Object.entries(places)) {
      const section = container.getSectionWithName(name);
      if (section) Object.assign(section, isSheetRTL ? rightToLeft : leftToRight);
    }
    container.reNewAllSections(true);
  }
}
