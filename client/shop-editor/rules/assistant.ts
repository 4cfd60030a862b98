// What the editor says of the assistant's work.
import type { LayoutNote, StudyState } from './answers.ts';

interface Said {
  text: string;
  isError: boolean;
}

const ASSISTANT = 'Z.U.N.T';

/** The status line after a layout; `status` says when the draft was saved and whether it is live. */
export function layoutSaid({ composedBy, reason, created = [], unpainted }: Partial<LayoutNote>, status: string): Said {
  if (composedBy === 'none') return { text: `Z.U.N.T could not change the page: ${reason} · the page is as it was`, isError: true };
  if (composedBy !== ASSISTANT) {
    if (reason) return { text: `Z.U.N.T could not lay out the page: ${reason} · the standard layout instead`, isError: true };
    return { text: `${status} · the standard layout`, isError: false };
  }
  const painted = created.length === 1 ? 'a decoration' : `${created.length} decorations`;
  const news = [
    status,
    ...(created.length > 0 ? [`Z.U.N.T painted ${painted} into the folder Z.U.N.T decorations`] : []),
    ...(unpainted ? [`a decoration was not painted: ${unpainted}`] : []),
  ];
  return { text: news.join(' · '), isError: false };
}

interface StudyTexts {
  counts: string;
  start: string;
  mayStart: boolean;
}

export function studyTexts({ studying, done, todo, known, total, reason, fresh }: StudyState): StudyTexts {
  const left = total - known;
  return {
    counts: studying ? `Studying ${done} / ${todo}` : `${known} / ${total} images${reason ? ` · ${reason}` : ''}`,
    start: !known ? 'Study the collection' : left ? 'Study the new pictures' : 'Study the collection again',
    mayStart: !studying && !(left === 0 && fresh),
  };
}
