import type { Permission } from '../frame/permissions';

/** What the address asks for; the core may allow less. A text that we don't know must not open more than it meant. */
export function askedPermission(): Permission {
  const asked = getParameterByName('permission') || 'edit';
  return asked === 'edit' || asked === 'view' ? asked : 'readonly';
}
