import { heardWithin } from '../rules/patience.ts';

const SILENT_MS = 120_000;
/** They share the line: an answer to one tells that the others are still on their way. */
const underWay = new Set<() => void>();

/**
 * A line can swallow a file, or its answer. An upload of which nothing has gone or come for two minutes is ended, a small one sooner; else
 * whoever waits would do so for good. `lost` is called at every end: whoever has heard an answer by then need not listen.
 */
export function endWhenSilent(request: XMLHttpRequest, lost: () => void, size = Number.POSITIVE_INFINITY): void {
  const within = Math.min(SILENT_MS, heardWithin(size));
  let silence: ReturnType<typeof setTimeout> | undefined;
  const hear = (): void => {
    clearTimeout(silence);
    silence = setTimeout(() => request.abort(), within);
  };
  underWay.add(hear);
  request.upload.addEventListener('progress', hear);
  request.addEventListener('progress', () => {
    for (const hearToo of underWay) hearToo();
  });
  // Browsers also give uploads up by themselves: Chromium tells of a time limit that nobody set, Firefox of nothing but the end.
  request.addEventListener('loadend', () => {
    underWay.delete(hear);
    clearTimeout(silence);
    lost();
  });
  hear();
}
