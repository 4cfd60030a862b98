// The two languages that the assistant works between: the writer's own and the other side's. Either is chosen in the panel, or learnt.
import { recall, remember } from '#page/device/device-storage.ts';
import { h } from '#ui/h.ts';
import { field } from './box.ts';
import { conversation } from './given.ts';
import { CHOSEN_KEYS, LEARNT_OTHER_KEY, LEARNT_OWN_KEY } from './keys.ts';
import { deviceLanguage, LANGUAGES, type Language, languageFor, languageNamed } from './rules/languages.ts';
import type { LanguagesAnswer } from './rules/records.ts';
import { assist, samples, serverStatus } from './server.ts';

export type Side = 'mine' | 'other';

export const selects = {
  mine: h('select', { class: 'input', onchange: () => choose('mine', selects.mine.value) }),
  other: h('select', { class: 'input', onchange: () => choose('other', selects.other.value) }),
};

const chosen: Record<Side, Language | undefined> = {
  mine: languageNamed(recall(CHOSEN_KEYS.mine) ?? ''),
  other: languageNamed(recall(CHOSEN_KEYS.other) ?? ''),
};
let learntOwn = languageFor(recall(LEARNT_OWN_KEY) ?? '') ?? deviceLanguage(navigator.language);
const learntOthers = new Map<string, Language | undefined>();

function learnt(side: Side): Language | undefined {
  if (side === 'mine') return learntOwn;
  const key = conversation();
  if (key && !learntOthers.has(key)) learntOthers.set(key, languageFor(recall(LEARNT_OTHER_KEY + key) ?? ''));
  return learntOthers.get(key);
}

export const language = (side: Side): Language | undefined => chosen[side] ?? learnt(side);
export const nameOf = (side: Side): string => language(side)?.name ?? '';

export function fillLanguages(): void {
  for (const side of ['mine', 'other'] as const) {
    const known = learnt(side);
    const select = selects[side];
    // What is learnt late takes no option away from whoever has the list open.
    if (select.length !== LANGUAGES.length + 1)
      select.replaceChildren(h('option', { value: '' }), ...LANGUAGES.map(({ name }) => h('option', { value: name }, name)));
    select.options[0]!.textContent = known ? `Automatic (${known.name})` : 'Automatic';
    select.value = chosen[side]?.name ?? '';
  }
  field().lang = language('mine')?.code ?? '';
}

/** Chooses a language by its name; with none, the learnt one counts again. */
export function choose(side: Side, name: string): void {
  const found = name.trim() ? languageFor(name) : undefined;
  if (name.trim() && !found) return;
  if (found && !LANGUAGES.includes(found)) LANGUAGES.push(found);
  chosen[side] = found;
  remember(CHOSEN_KEYS[side], found?.name ?? '');
  fillLanguages();
}

function learn(side: Side, name: string): void {
  const found = languageFor(name);
  const key = conversation();
  if (!found || (side === 'other' && !key)) return;
  if (side === 'mine') {
    learntOwn = found;
    remember(LEARNT_OWN_KEY, found.name);
  } else {
    learntOthers.set(key, found);
    remember(LEARNT_OTHER_KEY + key, found.name);
  }
  fillLanguages();
}

/** What an answer was written in tells the other side's language, unless it is one's own or one was chosen. */
export function learnFromAnswer(name: string | undefined): void {
  if (name && !chosen.other && name !== nameOf('mine')) learn('other', name);
}

const sought = new Set<string>();

/** Finds out, once for each conversation, what is written in it. What it cannot find out it leaves open. */
export async function findLanguages(): Promise<void> {
  const key = conversation();
  const { style, heard } = samples();
  if (!key || sought.has(key) || style.length + heard.length === 0) return;
  if (!(await serverStatus()).text || sought.has(key)) return;
  sought.add(key);
  try {
    const { mine, other } = await assist<LanguagesAnswer>({ task: 'languages', style, heard });
    if (mine) learn('mine', mine);
    if (other && other !== nameOf('mine') && key === conversation()) learn('other', other);
  } catch {
    sought.delete(key);
  }
}
