import type { View } from './view';

const users = [
  { name: 'Ann', color: 0x0f6cbd },
  { name: 'Ben', color: 0xb1471b },
  { name: 'Cleo', color: 0x2b7a3d },
  { name: 'Dan', color: 0x8a3ca8 },
  { name: 'Eve', color: 0xa3195b },
];

/** Who looks through a view, as an entry of "viewinfo:". Nobody signs in here, so everybody gets a name. */
export function userOf(view: View): object {
  const { name, color } = users[view.id % users.length] ?? { name: 'Guest', color: 0 };
  const round = Math.floor(view.id / users.length) + 1;
  return {
    id: view.id,
    userid: `user-${view.id}`,
    username: round > 1 ? `${name} ${round}` : name,
    color,
    userextrainfo: { is_admin: view.isAdministrator, is_guest: false },
    readonly: view.permission === 'edit' ? '0' : '1',
  };
}
