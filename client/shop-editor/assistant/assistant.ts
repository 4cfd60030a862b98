// The assistant lays the page out on the server. What it made is a draft like any other, and the page before it is one press away.
import { busy } from '#page/busy.ts';
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { requestIds } from '#page/request-ids.ts';
import { mayRetry, retry } from '#page/retry.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/frames.ts';
import { kept } from '../canvas/arrangement.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { api } from '../request.ts';
import type { LayoutAnswer } from '../rules/answers.ts';
import { layoutSaid } from '../rules/assistant.ts';
import { onPage, type ShopPageDraft } from '../rules/record.ts';
import { readOthersChanges, tellSaved } from '../saving/other-windows.ts';
import { adopt, pageAddress, takePage } from '../saving/page-record.ts';
import { changed, saved } from '../saving/saving.ts';
import { drawStatus, say } from '../status.ts';
import { here, state } from '../working-record.ts';

/** So long until a layout whose answer was lost is asked for again. The server lays the page out once. */
const WAITS = [1000, 2000, 5000, 10_000];

const layouts = requestIds();

function drawChips(): void {
  const chips = state.chosenPictures.map((path) => {
    const name = state.pictures.find((picture) => picture.path === path)?.name ?? path.split('/').at(-1)!;
    const remove = (): void => {
      state.chosenPictures = state.chosenPictures.filter((one) => one !== path);
      drawChips();
    };
    return h(
      'span',
      { class: 'pe-chip', title: name },
      h('span', {}, name),
      h('button', { type: 'button', 'aria-label': 'Remove', onclick: remove }, '×'),
    );
  });
  $('#peChips').replaceChildren(...chips);
}

function choosePicture(path: string): void {
  if (!state.chosenPictures.includes(path)) state.chosenPictures.push(path);
  drawChips();
}

const BEFORE = 'zunt-page-before-layout';

/** The page before the last layout outlives a reload of this tab, and an answer that never came. */
const keepBefore = (before?: ShopPageDraft): void =>
  rememberForTab(BEFORE, before && JSON.stringify({ address: pageAddress(), before } satisfies KeptBefore));

interface KeptBefore {
  address: string;
  before: ShopPageDraft;
}

function showUndo(before: ShopPageDraft | undefined): void {
  state.undo = before;
  $('#peUndo').hidden = !before;
}

/** Offers the way back where the assistant's page has taken the place of the one that was there, whichever way it came. */
function offerUndo(): void {
  const kept = JSON.parse(recallForTab(BEFORE) ?? 'null') as KeptBefore | null;
  if (!kept || state.undo) return;
  if (kept.address !== pageAddress()) {
    keepBefore();
    return;
  }
  if (isGone(kept.before)) showUndo(kept.before);
}

/** Whether another page stands where this one was. */
function isGone({ blocks }: ShopPageDraft): boolean {
  const old = new Set(onPage(blocks).map(({ id }) => id));
  return old.size > 0 && !state.page.blocks.some(({ id }) => old.has(id));
}

async function compose(): Promise<void> {
  if (!state.saved) return say('The page is not available', true);
  const before = kept();
  const button = $('#peCompose');
  const isThere = stillThere();
  button.disabled = true;
  // Nothing is changed that the new page would take away.
  $('#pe').inert = true;
  say('Z.U.N.T looks at the pictures and lays out the page…');
  try {
    if (!(await saved())) return;
    keepBefore(before);
    const wanted = { instruction: $('#peAiText').value, pictures: [...state.chosenPictures] };
    // Of a page that has changed since, another layout is meant.
    const wish = [here(), wanted, state.version];
    const body = { ...wanted, requestId: layouts.of(wish) };
    const answer = await busy(() => retry(() => api<LayoutAnswer>('POST', body, `/compose${here()}`), { waits: WAITS }));
    layouts.taken(wish);
    if (answer.composedBy === 'none') {
      keepBefore();
      adopt(answer);
    } else {
      takePage(answer);
      tellSaved();
      showUndo(before);
      hub.draw?.();
      if (answer.created?.length) hub.drawRepository?.();
    }
    drawStatus();
    const { text, isError } = layoutSaid(answer, $('#peStatus').textContent);
    say(text, isError);
  } catch (failure) {
    say((failure as Error).message, true);
    if (mayRetry(failure)) void readOthersChanges().then(() => isGone(before) && drawStatus());
    else keepBefore();
  } finally {
    button.disabled = false;
    $('#pe').inert = false;
    if (isThere()) button.focus({ preventScroll: true });
  }
}

function undo(): void {
  if (!state.undo) return;
  state.page = state.undo;
  state.selected = '';
  showUndo(undefined);
  keepBefore();
  changed();
}

export function bindAssistant(): void {
  Object.assign(hub, { choosePicture, offerUndo });
  $('#peCompose').addEventListener('click', () => void compose());
  $('#peUndo').addEventListener('click', undo);
}
