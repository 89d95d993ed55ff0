import type { View } from './view';

const users = [
  { name: 'Ann', color: 0x00798c },
  { name: 'Ben', color: 0xb1471b },
  { name: 'Cleo', color: 0x2b7a3d },
  { name: 'Dan', color: 0x8a3ca8 },
  { name: 'Eve', color: 0xa3195b },
];

/** Nobody signs in here, so everybody gets a name. */
export function nameOf({ person }: View): string {
  const { name } = users[person % users.length]!;
  const round = Math.floor(person / users.length) + 1;
  return round > 1 ? `${name} ${round}` : name;
}

/** Who looks through a view, as an entry of "viewinfo:". */
export function userOf(view: View): object {
  return {
    id: view.id,
    userid: `user-${view.person}`,
    username: nameOf(view),
    color: users[view.person % users.length]!.color,
    userextrainfo: { is_admin: view.isAdministrator, is_guest: false },
    readonly: view.permission === 'edit' ? '0' : '1',
  };
}
