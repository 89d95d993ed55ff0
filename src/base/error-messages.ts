/** Texts for the user about errors. Placeholders such as "%time" are filled by whoever shows the text. */
export type ErrorMessages = ReturnType<typeof buildErrorMessages>;

/** Builds the texts in the page's language; call it once the translations are there. */
export function buildErrorMessages() {
  // Every `_` runs during this call, not when the module loads, so an object built earlier keeps
  // its old language and has to be built again after a switch. Placeholders go through unfilled:
  // `limitreachedprod` still holds both "%0" and "%1". Most entries are plain strings, but
  // `storage` and `uploadfile` are objects, so code that walks over the values must expect both.
  // The exported type is derived from this literal, so a new key here is known to callers at once.
  return {
    diskfull: _('No disk space left on server, please contact the server administrator to continue.'),
    emptyhosturl: _(
      'The host URL is empty. The mivowsd server is probably misconfigured, please contact the administrator.',
    ),
    limitreachedprod: _(
      'This service is limited to %0 documents, and %1 connections total by the admin. This limit has been reached. Please try again later.',
    ),
    serviceunavailable: _(
      'Service is unavailable. Please try again later and report to your administrator if the issue persists.',
    ),
    unauthorized: _(
      'Unauthorized WOPI host. Please try again later and report to your administrator if the issue persists.',
    ),
    wrongwopisrc: _('Wrong or missing WOPISrc parameter, please contact support.'),
    sessionexpiry: _(
      'Your session will expire in %time. Please save your work and refresh the session (or webpage) to continue.',
    ),
    sessionexpired: _(
      'Your session has been expired. Further changes to document might not be saved. Please refresh the session (or webpage) to continue.',
    ),
    faileddocloading: _(
      'Failed to load the document. Please ensure the file type is supported and not corrupted, and try again.',
    ),
    invalidLink: _("Invalid link: '%url'"),
    leaving: _('You are leaving the editor, are you sure you want to visit the following URL?'),
    docloadtimeout: _(
      'Failed to load the document. This document is either malformed or is taking more resources than allowed. Please contact the administrator.',
    ),
    docunloadingretry: _('Cleaning up the document from the last session.'),
    docunloadinggiveup: _(
      'We are in the process of cleaning up this document from the last session, please try again later.',
    ),
    storage: buildStorageMessages(),
    uploadfile: {
      notfound: _('Uploading file to server failed, file not found.'),
      toolarge: _('Uploading file to server failed, the file is too large.'),
    },
  };
}

/** By the kind of error that the core names; a kind without a text shows nothing. */
function buildStorageMessages(): Partial<Record<string, string>> {
  // The global is read at each call and has to exist by then, or the bare name throws a
  // ReferenceError. Both variants share five kinds, and `saveasfailed` exists only outside the
  // phone app, so looking it up there gives undefined; the `Partial` return type makes callers
  // handle that. A text with "%storageserver" belongs in the second variant only. Since the result
  // has no prototype, it also lacks `toString` and `hasOwnProperty`: use `Object.hasOwn` or
  // `Object.values` on it, and don't put the object itself into a string.
  const texts = ThisIsAMobileApp
    ? {
        loadfailed: _('Failed to load document.'),
        savediskfull: _('Save failed due to no disk space left. Document will now be read-only.'),
        saveunauthorized: _('Document cannot be saved due to expired or invalid access token.'),
        savefailed: _('Document cannot be saved.'),
        renamefailed: _('Document cannot be renamed.'),
      }
    : {
        loadfailed: _(
          'Failed to read document from storage. Please contact your storage server (%storageserver) administrator.',
        ),
        savediskfull: _(
          'Save failed due to no disk space left on storage server. Document will now be read-only. Please contact the server (%storageserver) administrator to continue editing.',
        ),
        saveunauthorized: _('Document cannot be saved due to expired or invalid access token.'),
        savefailed: _(
          'Document cannot be saved. Check your permissions or contact the storage server administrator.',
        ),
        renamefailed: _(
          'Document cannot be renamed. Check your permissions or contact the storage server administrator.',
        ),
        saveasfailed: _('Document cannot be exported. Please contact the storage server administrator.'),
      };
  // No prototype: a kind such as "constructor" must find nothing.
  return Object.assign(Object.create(null), texts);
}
