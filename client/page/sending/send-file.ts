import { ApiError, apiRules, usualHeaders } from '../asking/api.ts';
import { isNoAnswer, recordIn } from '../asking/ask-server.ts';
import { metSession, ownerHeader } from '../asking/page-owner.ts';
import { OWNER_HEADER } from '../rules/page-owner.ts';
import { endWhenSilent } from './silent-upload.ts';

interface Way {
  method: 'POST' | 'PUT';
  type?: string;
  /** Said where a refusal has no words. */
  otherwise?: string;
  /** Said where the line was lost. */
  lost?: string;
  /** Hears which part of it has gone. */
  progress?(part: number): void;
}

const LOST = 'The connection was lost during the upload.';

/** Sends one file as it is. A line that broke, or swallowed it, fails as a `TypeError`, which may be tried again. */
export const sendFile = <Answer = Record<string, unknown>>(
  address: string,
  file: Blob,
  { method, type = 'application/octet-stream', otherwise, lost = LOST, progress }: Way,
): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    const sentAt = performance.now();
    request.open(method, address);
    const headers = { ...usualHeaders(), 'Content-Type': type, ...ownerHeader() };
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value);
    const fail = (): void => reject(new TypeError(lost));
    // A chat sends four at once, which share the line.
    endWhenSilent(request, fail, 4 * file.size);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) progress?.(loaded / total);
    };
    request.onload = () => {
      if (isNoAnswer(request.status, request.getResponseHeader('Content-Type'))) return fail();
      metSession(request.status, request.getResponseHeader(OWNER_HEADER));
      const answer = recordIn(request.responseText);
      if (request.status === 401) apiRules.refused?.(sentAt, String(answer.error ?? ''));
      if (request.status >= 200 && request.status < 300) resolve(answer as Answer);
      else reject(new ApiError(request.status, answer, String(answer.error || otherwise || `The upload failed (${request.status}).`)));
    };
    request.send(file);
  });

/** In place of `api` for a record as large as a file, such as a letter with its PDF: however slow the line is, it goes on as long as something moves. */
export const postAsFile = <Answer>(address: string, { body }: RequestInit): Promise<Answer> =>
  sendFile<Answer>(address, new Blob([body as string]), { method: 'POST', type: 'application/json' });
