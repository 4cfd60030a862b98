// The page's first reading, tried again while the server is out of reach.

import { drawTools } from './canvas/tools.ts';
import { $ } from './dom.ts';
import { hub } from './hub.ts';
import { api } from './request.ts';
import type { ShopEditorState } from './rules/answers.ts';
import { takePage } from './saving/page-record.ts';
import { changed } from './saving/saving.ts';
import { takeUnsaved } from './saving/unsaved.ts';
import { drawStatus, say } from './status.ts';
import { here, state } from './working-record.ts';

const RETRIES = 3;
const RETRY_AFTER = 3000;
const NOT_THERE = 'This page is not there';

function endLoading(): void {
  $('#peStage').classList.remove('zunt-loading');
  $('#peStage').removeAttribute('aria-busy');
}

export async function openEditor(retry = 0): Promise<void> {
  if (retry === 0) say('Loading…');
  try {
    show(await api<ShopEditorState>('GET', undefined, here()));
  } catch (failure) {
    const { message } = failure as Error;
    if (message === NOT_THERE && state.pageSlug) {
      state.pageSlug = '';
      history.replaceState(history.state, '', location.pathname);
      return openEditor();
    }
    if (retry === RETRIES) {
      endLoading();
      say(message, true);
      return;
    }
    say(`${message} · trying again…`, true);
    await new Promise((resolve) => setTimeout(resolve, RETRY_AFTER * (retry + 1)));
    return openEditor(retry + 1);
  }
}

function show(answer: ShopEditorState): void {
  endLoading();
  takePage(answer);
  const wasUnsaved = takeUnsaved();
  hub.offerUndo?.();
  // What was written while the page was still on its way stays.
  const written = $('#peAiText').value.trim();
  if (!written) $('#peAiText').value = state.page.instruction ?? '';
  hub.drawPages?.();
  drawTools();
  hub.drawRepository?.();
  hub.draw?.();
  drawStatus();
  if (wasUnsaved || written) changed();
  void hub.drawCovers?.();
}
