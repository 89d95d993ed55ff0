const longestWaitMs = 20_000;

export interface ClipboardRequest {
  address: string;
  /** Content to put on that clipboard; without it, what is there is fetched. */
  form?: FormData;
  signal?: AbortSignal;
  /** Hears how much has gone out or come in, where that can be told. */
  onProgress(percent: number): void;
}

/** Fulfilled with the answer's bytes. Any status but 200 counts as a failure. */
export function requestClipboard({ address, form, signal, onProgress }: ClipboardRequest): Promise<Blob> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    // `fetch` cannot tell how far an upload is.
    const request = new XMLHttpRequest();
    // With a listener for uploads, browsers ask other servers for permission first, even if there is nothing to upload.
    const transfer = form ? request.upload : request;
    transfer.addEventListener('progress', ({ lengthComputable, loaded, total }) => {
      if (lengthComputable) onProgress((loaded / total) * 100);
    });
    request.addEventListener('load', () => {
      if (request.status === 200) resolve(request.response);
      else reject(new Error(`The clipboard answered with the status ${request.status}.`));
    });
    request.addEventListener('error', () => reject(new Error('The clipboard cannot be reached.')));
    request.addEventListener('timeout', () => reject(new Error('The clipboard took too long.')));
    request.addEventListener('abort', () => reject(new Error('Nobody needs the clipboard any more.')));
    signal?.addEventListener('abort', () => request.abort());
    const url = globalThis.processMivoUrl?.({ url: address, type: 'clipboard' }) ?? address;
    request.open(form ? 'POST' : 'GET', url);
    request.timeout = longestWaitMs;
    request.responseType = 'blob';
    request.send(form);
  });
}

export function formWith(field: 'data' | 'file', content: Blob): FormData {
  const form = new FormData();
  if (field === 'data') form.append(field, content, 'clipboard');
  else form.append(field, content);
  return form;
}
