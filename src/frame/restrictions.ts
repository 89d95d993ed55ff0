import type { ItemCommand } from '../kit/toolbar';
import type { DocumentMap } from '../map/map';

/** Which commands the host forbids this user. */
export interface Restrictions {
  isRestrictedUser: boolean;
  restrictedCommandList: string[];
}

/** An item of a bar or a menu, or a widget of the core's. The first of these fields that it has tells its commands. */
export type RestrictableItem =
  string | { command?: string; vyn?: ItemCommand; id?: string; vynsheet?: string };

declare module '../map/map' {
  interface DocumentMap {
    Restriction: Restrictions;
    setRestrictions(restrictions: { IsRestrictedUser?: unknown; RestrictedCommandList?: unknown }): void;
    isRestrictedUser(): boolean;
    isRestrictedItem(item: RestrictableItem): boolean;
    /** Bars, menus and dialogs call it for each item that they build. */
    hideRestrictedItems(item: RestrictableItem, element: HTMLElement): void;
  }
}

/** Put on the map by the start-up. */
export const restrictionFeatures = {
  Restriction: { isRestrictedUser: false, restrictedCommandList: [] } as Restrictions,

  setRestrictions(
    this: DocumentMap,
    restrictions: { IsRestrictedUser?: unknown; RestrictedCommandList?: unknown },
  ): void {
    const commands = restrictions.RestrictedCommandList;
    this.Restriction = {
      isRestrictedUser: Boolean(restrictions.IsRestrictedUser),
      restrictedCommandList: Array.isArray(commands) ? commands.map(String) : [],
    };
  },

  isRestrictedUser(this: DocumentMap): boolean {
    return this.Restriction.isRestrictedUser;
  },

  isRestrictedItem(this: DocumentMap, item: RestrictableItem): boolean {
    const { restrictedCommandList } = this.Restriction;
    return commandsOf(item).some((command) => restrictedCommandList.includes(command));
  },

  hideRestrictedItems(this: DocumentMap, item: RestrictableItem, element: HTMLElement): void {
    if (this.isRestrictedUser() && this.isRestrictedItem(item)) element.classList.add('restricted-item');
  },
};

function commandsOf(item: RestrictableItem): string[] {
  if (typeof item === 'string') return [item];
  const { command, vyn, id, vynsheet } = item;
  if (!command && typeof vyn === 'object') return [vyn.textCommand, vyn.objectCommand];
  const first = command || vyn || id || vynsheet;
  return typeof first === 'string' ? [first] : [];
}
