// The assistant lays the page out on the server. What it made is a draft like any other, and the page before it is one press away.
import { busy } from '#page/sending/busy.ts';
import { requestIds } from '#page/sending/request-ids.ts';
import { mayRetry, retry } from '#page/waiting/retry.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { writeOnWithLetters } from '#windows/keyboard/write-on-with-letters.ts';
import { kept } from '../canvas/arrangement.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { api } from '../request.ts';
import type { LayoutAnswer } from '../rules/answers.ts';
import { layoutSaid } from '../rules/assistant.ts';
import { onPage, type ShopPageDraft } from '../rules/record.ts';
import { keepEarlier } from '../saving/earlier.ts';
import { readOthersChanges, tellSaved } from '../saving/other-windows.ts';
import { adopt, takePage } from '../saving/page-record.ts';
import { saved } from '../saving/saving.ts';
import { drawStatus, say, show } from '../status.ts';
import { here, state } from '../working-record.ts';

/** So long until a layout whose answer was lost is asked for again. The server lays the page out once. */
const WAITS = [1000, 2000, 5000, 10_000];
/** It takes its time: asked for a second time meanwhile, a page would be laid out twice. */
const LAID_OUT_WITHIN_MS = 60_000;

const layouts = requestIds();

const AT_WORK = 'Z.U.N.T looks at the pictures and lays out the page…';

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

/** The next words are for the assistant, and not for the block that is chosen on the page. They follow those that the field has kept. */
function sayMore(): void {
  const field = $('#peAiText');
  field.focus();
  // While a page is being laid out, nothing is written.
  if (document.activeElement !== field) return;
  if (/\S$/.test(field.value)) field.value += ' ';
  field.setSelectionRange(field.value.length, field.value.length);
}

/** A phone's keyboard would cover what has opened. */
const sayHow = (): void => {
  if (matchMedia('(pointer: fine)').matches) sayMore();
};

function choosePicture(path: string): void {
  if (!state.chosenPictures.includes(path)) state.chosenPictures.push(path);
  drawChips();
  if ($('#peAi').checkVisibility()) sayHow();
  // On a small screen the field is put away. The pointer's release would close it again.
  else
    setTimeout(() => {
      $('#peProperties').showPopover();
      sayHow();
    });
}

/** Whether another page stands where this one was. */
function isGone({ blocks }: ShopPageDraft): boolean {
  const old = new Set(onPage(blocks).map(({ id }) => id));
  return old.size > 0 && !state.page.blocks.some(({ id }) => old.has(id));
}

async function compose(): Promise<void> {
  if (!state.saved) return say('The page is not available', true);
  const before = kept();
  let forget: (() => void) | undefined;
  const button = $('#peCompose');
  const isThere = stillThere();
  button.disabled = true;
  // Nothing is changed that the new page would take away.
  $('#pe').inert = true;
  say(AT_WORK);
  try {
    if (!(await saved())) return;
    // The save has said its own words.
    show(AT_WORK);
    // In case no answer ever comes.
    forget = keepEarlier(before, false);
    const wanted = { instruction: $('#peAiText').value, pictures: [...state.chosenPictures] };
    // Of a page that has changed since, another layout is meant.
    const wish = [here(), wanted, state.version];
    const body = { ...wanted, requestId: layouts.of(wish) };
    const answer = await busy(() =>
      retry(() => api<LayoutAnswer>('POST', body, `/compose${here()}`, AbortSignal.timeout(LAID_OUT_WITHIN_MS)), { waits: WAITS }),
    );
    layouts.taken(wish);
    if (answer.composedBy === 'none') {
      forget();
      adopt(answer);
    } else {
      forget();
      takePage(answer);
      tellSaved();
      // What the new page has replaced, with all that others had saved by then.
      keepEarlier(answer.replaced ?? before);
      hub.draw?.();
      if (answer.created?.length) hub.drawRepository?.();
    }
    drawStatus();
    const { text, isError } = layoutSaid(answer, $('#peStatus').textContent);
    say(text, isError);
  } catch (failure) {
    say((failure as Error).message, true);
    if (mayRetry(failure)) void readOthersChanges().then(() => isGone(before) && drawStatus());
    else forget?.();
  } finally {
    button.disabled = false;
    $('#pe').inert = false;
    if (isThere()) button.focus({ preventScroll: true });
  }
}

export function bindAssistant(): void {
  hub.choosePicture = choosePicture;
  $('#peCompose').addEventListener('click', () => void compose());
  // On its button the first blank of the next words would lay the page out once more.
  writeOnWithLetters($('#peAi'), 'select, #peLearnt', sayMore);
  $('#peProperties').addEventListener('toggle', ({ newState }) => newState === 'open' && !state.selected && sayHow());
}
