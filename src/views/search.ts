import type { Map } from '../map/map';

declare module '../map/map' {
  interface Map {
    /**
     * Finds the next place of a text, or the one before, from the selection or the top of the view on. With `expand`, the
     * search starts at the last place again, for a text that grows while it is typed. A `command` of 1 finds all places.
     */
    search(text: string, backward?: boolean, replacement?: string, command?: number, expand?: boolean): void;
    /** Forgets what was found, and the core its selection. */
    resetSelection(): void;
  }
}

/** Put on the map by the start-up. */
export const searchFeatures = {
  search(this: Map, text: string, backward = false, replacement = '', command = 0, expand = false): void {
    const results = this._docLayer?.searchResults;
    if (results?.all && results.term !== text) results.clearSearchResults();
    this.fire('clearselection');
    this._searchRequested = true;
    const send = (found = results?.last): void => {
      const last = expand ? found : undefined;
      const [x, y] = last ? (last.twipsRectangles.match(/-?\d+/g) ?? []) : topOfView(this);
      if (last) dropSelection(this);
      const parameters = {
        'SearchItem.SearchString': { type: 'string', value: text },
        'SearchItem.ReplaceString': { type: 'string', value: replacement },
        'SearchItem.Backward': { type: 'boolean', value: backward },
        'SearchItem.SearchStartPointX': { type: 'long', value: x },
        'SearchItem.SearchStartPointY': { type: 'long', value: y },
        'SearchItem.Command': { type: 'long', value: command },
      };
      app.socket?.sendMessage(`vyn .vyn:ExecuteSearch ${JSON.stringify(parameters)}`);
    };
    if (results) results.requests.add(send, expand);
    else send();
  },

  resetSelection(this: Map): void {
    this._docLayer?.searchResults?.requests.outdate();
    dropSelection(this);
  },
};

function dropSelection(map: Map): void {
  map._docLayer?.searchResults?.clearSearchResults();
  app.socket?.sendMessage('resetselection');
}

/** In twips. What lies before the document is no place to start from. */
function topOfView(map: Map): [x: number, y: number] {
  const start = map._docLayer?._latLngToTwips(map.getBounds().getNorthWest());
  return [Math.max(0, start?.x ?? 0), Math.max(0, start?.y ?? 0)];
}
