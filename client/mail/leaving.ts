// Messages on their way elsewhere: their cards and their text stand back, so that a slow line is seen to work.

import { $ } from './dom.ts';
import { state } from './state.ts';

export const leaving = new Set<string>();

export const showLeaving = (): unknown => $('#messageReader').classList.toggle('leaving', leaving.has(state.selected?.id ?? ''));
