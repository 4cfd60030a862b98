import { expect, test } from 'vitest';
import type { LayoutNote, StudyState } from './answers.ts';
import { layoutSaid, studyTexts } from './assistant.ts';

const own: LayoutNote = { composedBy: 'Z.U.N.T', reason: '', created: [], unpainted: '' };

test.each<[Partial<LayoutNote>, string, boolean]>([
  [{}, 'Saved', false],
  [{ created: ['a'] }, 'Saved · Z.U.N.T painted a decoration into the folder Z.U.N.T decorations', false],
  [
    { created: ['a', 'b', 'c'], unpainted: 'no colour' },
    'Saved · Z.U.N.T painted 3 decorations into the folder Z.U.N.T decorations · a decoration was not painted: no colour',
    false,
  ],
  [{ composedBy: 'standard' }, 'Saved · the standard layout', false],
  [{ composedBy: 'standard', reason: 'busy' }, 'Z.U.N.T could not lay out the page: busy · the standard layout instead', true],
  [{ composedBy: 'none', reason: 'busy' }, 'Z.U.N.T could not change the page: busy · the page is as it was', true],
])('a layout with %j is told', (note, text, isError) => expect(layoutSaid({ ...own, ...note }, 'Saved')).toEqual({ text, isError }));

const study = {
  studying: false,
  done: 0,
  todo: 0,
  known: 0,
  total: 23,
  reason: '',
  fresh: false,
  profile: '',
  readings: [],
} satisfies StudyState;

test.each<[Partial<StudyState>, string, string, boolean]>([
  [{}, '0 / 23 images', 'Study the collection', true],
  [{ studying: true, done: 4, todo: 23, known: 4 }, 'Studying 4 / 23', 'Study the new pictures', false],
  [{ known: 20, reason: 'two were dark' }, '20 / 23 images · two were dark', 'Study the new pictures', true],
  [{ known: 23, fresh: true }, '23 / 23 images', 'Study the collection again', false],
  [{ known: 23 }, '23 / 23 images', 'Study the collection again', true],
  [{ known: 24 }, '24 / 23 images', 'Study the new pictures', true],
])('a study with %j is told', (state, counts, start, mayStart) =>
  expect(studyTexts({ ...study, ...state })).toEqual({ counts, start, mayStart }),
);
