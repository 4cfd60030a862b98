// The way out: the storefront in a window, a fresh start, and the switch that shows the page to visitors.
import { newId } from '#page/rules/new-id.ts';
import { sendUntilHeard } from '#page/sending/request-ids.ts';
import type {} from '#windows/bridges.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { pageIn, pageWithDesk } from '#windows/frames.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { panelKey, windowName } from '#windows/rules/launch-address.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { api, soonFirst } from '../request.ts';
import type { SavedPage } from '../rules/answers.ts';
import { readOthersChanges, tellSaved } from '../saving/other-windows.ts';
import { adopt, isRead, pageToSave } from '../saving/page-record.ts';
import { isSettled, save, saved } from '../saving/saving.ts';
import { drawStatus, say } from '../status.ts';
import { here, state } from '../working-record.ts';
import { previewAddress } from './device-preview.ts';

const storefrontName = (): string => `storefront-${config.seller.id}${state.pageSlug && `-${state.pageSlug}`}`;

/** The frame of the storefront's panel, once it floats over this site's desk. */
function storefrontFrame(): HTMLIFrameElement | undefined {
  const key = panelKey(`own-${windowName(storefrontName())}`);
  return pageWithDesk()?.zuntWindows?.layer.querySelector<HTMLIFrameElement>(`[data-embed="${CSS.escape(key)}"] iframe`) ?? undefined;
}

const openStorefront = (): boolean | null | undefined =>
  window.zuntDesktopWindow?.(previewAddress(), { name: storefrontName(), title: config.seller.name, width: 1300, height: 900 });

/** A panel that is brought forward keeps the page that it has, so that page is loaded again: or the open one, after a walk through the shop. */
function reload(frame: HTMLIFrameElement): void {
  const shown = pageIn(frame);
  if (!shown || shown.location.href === 'about:blank')
    frame.addEventListener('load', () => pageIn(frame)?.location.reload(), { once: true });
  else if (shown.location.href === frame.src) shown.location.reload();
  else shown.location.replace(frame.src);
}

async function showStorefront(): Promise<void> {
  const saving = isSettled() ? undefined : saved();
  const before = storefrontFrame();
  openStorefront();
  if (before) reload(before);
  if (!(await saving)) return;
  const now = storefrontFrame();
  if (now) reload(now);
  // A window of the app takes the same address as a wish to load it again.
  else openStorefront();
}

/** By page, the presses whose answer nobody has heard. The last one counts, also where one before it arrives later. */
const unheard = new Map<string, string[]>();

/** Without an answer nobody knows what visitors see: then the server is asked, at once and whenever this window looks again. */
async function setLive(button: HTMLButtonElement, isLive: boolean): Promise<void> {
  if (!isRead()) return say('The page is not available', true);
  button.disabled = true;
  // What somebody else writes while this is on its way stays in the draft.
  const page = isLive ? pageToSave() : undefined;
  const path = here();
  const requestId = newId();
  const instead = unheard.get(path) ?? [];
  unheard.set(path, [...instead, requestId]);
  const counts = (): boolean => unheard.get(path)?.at(-1) === requestId;
  try {
    // Whoever writes on meanwhile publishes what stood there at the press.
    if (isLive && !isSettled() && !(await save())) return;
    if (!counts()) return;
    const signal = soonFirst();
    const body = { live: isLive, page, requestId, instead };
    const answer = await sendUntilHeard(() => api<SavedPage>('POST', body, `/live${path}`, signal()));
    if (!counts()) return;
    unheard.delete(path);
    // Another page may have been opened since.
    if (path !== here()) return;
    tellSaved();
    if (!isLive) goOnAt(() => $('#peLive'));
    if (!isSettled()) {
      // A later save is on its way: nobody could tell whether this answer holds it.
      void readOthersChanges();
      return;
    }
    adopt(answer);
    drawStatus();
    say($('#peStatus').textContent);
  } catch (failure) {
    if (!counts()) return;
    say((failure as Error).message, true);
    void readOthersChanges();
  } finally {
    button.disabled = false;
  }
}

export function bindGoingLive(): void {
  $('#peStorefront').addEventListener('click', () => void showStorefront());
  $('#peRefresh').addEventListener('click', async () => {
    // Pictures on their way arrive first.
    if ((await saved()) && (await mayLeave())) location.reload();
  });
  $('#peLive').addEventListener('click', () => void setLive($('#peLive'), true));
  $('#peLiveOff').addEventListener('click', () => void setLive($('#peLiveOff'), false));
}
