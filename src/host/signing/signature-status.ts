import { bars } from '../../kit/toolbar';

interface SignatureStatus {
  text: string;
  /** Nothing for a document without signature. */
  icon?: 'sign_ok' | 'sign_not_ok';
  hint?: string;
}

/** What the core's digit means. */
function describeStatus(status: string): SignatureStatus | undefined {
  const broken = (text: string, hint: string): SignatureStatus => ({ text, icon: 'sign_not_ok', hint });
  switch (status) {
    case '0':
      return { text: _('Not Signed') };
    case '1':
      return {
        text: _('Signed and validated'),
        icon: 'sign_ok',
        hint: _('This document is digitally signed and the signature is valid.'),
      };
    case '2':
      return broken(_('Signature broken'), _('This document has an invalid signature.'));
    case '3':
      return broken(
        _('Signed but document modified'),
        _('The signature was valid, but the document has been modified.'),
      );
    case '4':
      return broken(
        _('Signed but not validated'),
        _('The signature is OK, but the certificate could not be validated.'),
      );
    case '5':
      return broken(
        _('Signed but not all files are signed'),
        _('The signature is OK, but the document is only partially signed.'),
      );
    case '6':
      return broken(
        _('Signed but not validated and not all files are signed'),
        _(
          'The signature is OK, but the certificate could not be validated and the document is only partially signed.',
        ),
      );
    default:
      return undefined;
  }
}

/** Marks a signed document in the status bar, on phones in the bar at the top. Returns the status in words, if it has any. */
export function showSignature(status: string): string | undefined {
  const described = describeStatus(status);
  const bar = bars.get('actionbar');
  // What it said of the last status holds no more.
  bar?.remove('signstatus');
  if (described?.icon) {
    const { icon: img, hint } = described;
    bar?.insert(mode.isMobile() ? 'undo' : 'prev', [{ type: 'button', id: 'signstatus', img, hint }]);
  }
  return described?.text;
}
