// In a call others may see this page too, on a shared screen or over somebody's shoulder: what he would tell by himself waits for its end.
import { pause } from '#page/waiting/pause.ts';
import { pageIn } from '#windows/frames.ts';

/** An accepted call that is being joined, and whatever else says so in its markup. */
const CALL = '.answered-call, [data-ixo-quiet]';
const LOOK_MS = 2000;

function hasCall(page: Document): boolean {
  // A dialog that was lifted out of its panel stands in a root of its own.
  const roots = [page, ...[...(page.body?.children ?? [])].flatMap(({ shadowRoot }) => shadowRoot ?? [])];
  return (
    roots.some((root) => [...root.querySelectorAll(CALL)].some((call) => call.checkVisibility())) ||
    [...page.querySelectorAll('iframe')].some((frame) => {
      const inner = pageIn(frame);
      return !!inner && hasCall(inner.document);
    })
  );
}

let over: Promise<void> | undefined;

/** Done once no call is on the page or in its frames. */
export async function callOver(): Promise<void> {
  if (!hasCall(document)) return;
  over ??= (async () => {
    while (hasCall(document)) await pause(LOOK_MS);
    over = undefined;
  })();
  await over;
}
