/**
 * What one does with whole slides, in the order in which menus and bars offer it. `id` is that of the entries, and
 * `slide` and `page` are the commands with the labels for presentations and for drawings. The core knows the latter.
 */
export const slideCommands = [
  { id: 'insertpage', slide: '.vyn:InsertSlide', page: '.vyn:InsertPage' },
  { id: 'duplicatepage', slide: '.vyn:DuplicateSlide', page: '.vyn:DuplicatePage' },
  { id: 'deletepage', slide: '.vyn:DeleteSlide', page: '.vyn:DeletePage' },
] as const;
