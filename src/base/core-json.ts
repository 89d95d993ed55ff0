const lists = new Set(
  (
    'actions categories CellStyles Commands comments commentsPos entries functions gluepoints HeaderFooter items menu ' +
    'ParagraphStyles printranges ranges redlines searchResultSelection shapes'
  ).split(' '),
);
const flags = new Set(
  'is_admin is_guest isDraggable isProselGraphic isResizable isRotatable wholeList'.split(' '),
);

/**
 * Some cores write an empty list as "", and yes and no as texts. What a user has written stands under none of the names above. Widgets have
 * a reader of their own.
 */
export function parseCoreJson(text: string): ReturnType<typeof JSON.parse> {
  return JSON.parse(text, (key, value: unknown) => {
    if (value === '' && lists.has(key)) return [];
    return flags.has(key) ? ['true', '1'].includes(String(value)) : value;
  });
}
