import { Key, parseKey } from '../protocol/keys';
import type { Request } from '../protocol/request';
import type { View } from './view';

/**
 * Letters that were under way when others took away what a user writes in belong nowhere else. They are over with the first
 * click, command or key that is none of these.
 */
export function isForLostText(view: View, request: Request, writingKeys: readonly number[] = []): boolean {
  if (!view.hasLostText) return false;
  const { name } = request;
  const type = request.textOf('type');
  const isKey = /^(window)?key$/.test(name) && type === 'input';
  const { code } = parseKey(request.numberOf('key'));
  const isWritingKey =
    request.numberOf('char') > 31 || [Key.backspace, Key.delete, ...writingKeys].includes(code);
  if (name === 'textinput' || name === 'removetextcontext' || (isKey && isWritingKey)) return true;
  if (isKey || type === 'buttondown' || /^(vyn|setclientpart|paste)$/.test(name)) view.hasLostText = false;
  // Whatever was next has come to this place.
  return isKey && (code === Key.enter || code === Key.tab);
}
