import type { DocumentMap } from '../map/map';

declare module '../map/map' {
  interface DocumentMap {
    /** Finds the next place of a text from the selection or the top of the view on. */
    search(text: string, options?: SearchOptions): void;
    /** Forgets what was found, and the core its selection. Who has searched in vain is back where they were. */
    resetSelection(isInVain?: boolean): void;
  }
}

interface SearchOptions {
  /** Finds the place before. */
  isBackward?: boolean;
  /** Starts at the last place again, for a text that grows while it is typed. */
  isGrowing?: boolean;
}

/** Put on the map by the start-up. */
export const searchFeatures = {
  search(
    this: DocumentMap,
    text: string,
    { isBackward = false, isGrowing = false }: SearchOptions = {},
  ): void {
    const results = this.docLayer?.searchResults;
    if (!this.isSearching()) results?.start.forget();
    if (results?.all && results.term !== text) results.clear();
    this.fire('clearselection');
    const send = (found = results?.last): void => {
      results?.start.onSearch();
      const last = isGrowing ? found : undefined;
      const [x, y] = last ? (last.twipsRectangles.match(/-?\d+/g) ?? []) : topOfView(this);
      if (last) dropSelection(this);
      const parameters = {
        'SearchItem.SearchString': { type: 'string', value: text },
        'SearchItem.ReplaceString': { type: 'string', value: '' },
        'SearchItem.Backward': { type: 'boolean', value: isBackward },
        'SearchItem.SearchStartPointX': { type: 'long', value: x },
        'SearchItem.SearchStartPointY': { type: 'long', value: y },
        'SearchItem.Command': { type: 'long', value: 0 },
      };
      app.socket?.sendMessage(`vyn .vyn:ExecuteSearch ${JSON.stringify(parameters)}`);
    };
    if (results) results.requests.add(send, isGrowing);
    else send();
  },

  resetSelection(this: DocumentMap, isInVain = false): void {
    const results = this.docLayer?.searchResults;
    if (!results) return;
    const { requests, start } = results;
    if (!this.isSearching()) start.forget();
    results.clear();
    if (!requests.isAnyPending) {
      start.end(isInVain);
      return;
    }
    requests.outdate();
    // What the user does next is for where that search leads.
    const leftMs = Date.now();
    const prepare = async (): Promise<() => void> => {
      await requests.untilAnswered();
      return () => start.endLate(isInVain, leftMs);
    };
    void app.socket?.turns.take(prepare, { isEdit: false });
  },
};

function dropSelection(map: DocumentMap): void {
  map.docLayer?.searchResults.clear();
  app.socket?.sendMessage('resetselection');
}

/** In twips. What lies before the document is no place to start from. */
function topOfView(map: DocumentMap): [x: number, y: number] {
  const start = map.docLayer?.latLngToTwips(map.getBounds().getNorthWest());
  return [Math.max(0, start?.x ?? 0), Math.max(0, start?.y ?? 0)];
}
