import { ApiError, usualHeaders } from '#page/api.ts';
import { isPageInstead } from '#page/ask-server.ts';
import { metSession, ownerHeader } from '#page/page-owner.ts';
import { OWNER_HEADER } from '#page/rules/page-owner.ts';
import { endWhenSilent } from '#page/silent-upload.ts';

/** Posts a large body and shows on the bar how much of it has gone; then the bar waits for the server. */
export function send<Answer>(path: string, body: string, bar: HTMLProgressElement): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', path);
    for (const [name, value] of Object.entries({ ...usualHeaders(), ...ownerHeader() })) request.setRequestHeader(name, value);
    request.upload.onprogress = ({ lengthComputable, loaded, total }) => {
      if (lengthComputable && total > 0) bar.value = loaded / total;
    };
    request.upload.onload = () => bar.removeAttribute('value');
    const lost = (): void => reject(new TypeError('The connection was lost. Try again.'));
    request.onload = () => {
      if (isPageInstead(request.status, request.getResponseHeader('Content-Type'))) return lost();
      metSession(request.status, request.getResponseHeader(OWNER_HEADER));
      const answer = parsed(request.responseText);
      if (request.status >= 200 && request.status < 300) resolve(answer as Answer);
      else reject(new ApiError(request.status, answer));
    };
    endWhenSilent(request, lost);
    request.send(body);
  });
}

function parsed(text: string): Record<string, unknown> {
  try {
    return (JSON.parse(text) ?? {}) as Record<string, unknown>;
  } catch {
    return {};
  }
}
