// The chats and messages of the column end in no edge: each row fades by itself where its list does.
import { onceAFrame } from '#ui/once-a-frame.ts';
import { $ } from '../dom.ts';
import { FADE_NONE, fadeMarks } from '../rules/edge-fades.ts';

interface Fading {
  list: HTMLElement;
  rows: string;
  footless: boolean;
}

/** Answers what works the fades out again. */
export function installFades(): () => void {
  const lists: Fading[] = [
    { list: $('#chatContactList'), rows: ':scope > li', footless: true },
    { list: $('#teamMessageList'), rows: ':scope > article', footless: false },
  ];
  const fade = onceAFrame(() => {
    // All that is read first, so that the page is laid out once.
    const marks = lists.flatMap(marksOf);
    for (const [row, own] of marks) {
      row.classList.toggle('is-fading', !!own);
      for (const [name, value] of Object.entries(own ?? FADE_NONE)) row.style.setProperty(name, value);
    }
  });
  const sized = new ResizeObserver(fade);
  for (const { list } of lists) {
    sized.observe(list);
    new MutationObserver(fade).observe(list, { childList: true });
    for (const sign of ['scroll', 'load', 'transitionend']) list.addEventListener(sign, fade, { capture: true, passive: true });
  }
  void document.fonts.ready.then(fade);
  fade();
  return fade;
}

type Marked = [row: HTMLElement, marks: ReturnType<typeof fadeMarks>];

function marksOf({ list, rows, footless }: Fading): Marked[] {
  if (!list.clientHeight) return [];
  const box = list.getBoundingClientRect();
  const moved = { above: list.scrollTop, below: list.scrollHeight - list.clientHeight - list.scrollTop };
  // Only those in sight, and those that faded before.
  const found = new Set(list.querySelectorAll<HTMLElement>(`${rows}.is-fading`));
  const all = [...list.querySelectorAll<HTMLElement>(rows)];
  for (const y of [box.top, box.bottom - 1]) {
    const near = nearest(all, y);
    for (const row of all.slice(Math.max(0, near - 3), near + 4)) found.add(row);
  }
  return [...found].map((row) => [row, fadeMarks(box, row.getBoundingClientRect(), moved, footless)]);
}

/** The rows follow each other downwards. */
function nearest(rows: readonly HTMLElement[], y: number): number {
  let [from, to] = [0, rows.length - 1];
  while (from < to) {
    const middle = (from + to) >> 1;
    if (rows[middle]!.getBoundingClientRect().bottom > y) to = middle;
    else from = middle + 1;
  }
  return Math.max(0, from);
}
