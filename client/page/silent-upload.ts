const SILENT_MS = 120_000;

/** A line can swallow a file, or its answer. An upload of which nothing has gone or come for two minutes is `lost`; else whoever waits would do so for good. */
export function endWhenSilent(request: XMLHttpRequest, lost: () => void): void {
  let silence: ReturnType<typeof setTimeout> | undefined;
  const hear = (): void => {
    clearTimeout(silence);
    silence = setTimeout(() => {
      request.abort();
      lost();
    }, SILENT_MS);
  };
  for (const way of [request.upload, request]) way.addEventListener('progress', hear);
  request.addEventListener('loadend', () => clearTimeout(silence));
  hear();
}
