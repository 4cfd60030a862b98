// What the assistant has learnt of the shop's pictures, and the press reports that it has read.
import { beginIn } from '#ui/begin-in.ts';
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { api, write } from '../request.ts';
import type { StudyState } from '../rules/answers.ts';
import { studyTexts } from '../rules/assistant.ts';
import { say } from '../status.ts';

const AGAIN_MS = 4000;
const FIRST_AGAIN_MS = 3000;

let reading: ReturnType<typeof setTimeout> | undefined;

const complain = (failure: unknown): void => say((failure as Error).message, true);

async function forget(slug: string): Promise<void> {
  try {
    drawStudy(await write<StudyState>('DELETE', undefined, `/study/readings/${encodeURIComponent(slug)}`));
  } catch (failure) {
    complain(failure);
  }
}

function drawStudy(study: StudyState): void {
  const { counts, start, mayStart } = studyTexts(study);
  $('#peStudy').textContent = counts;
  $('#peStudyStart').textContent = start;
  $('#peStudyStart').disabled = !mayStart;
  $('#peKnows').hidden = !study.profile;
  $('#peKnowsText').textContent = study.profile;
  $('#peReadings').replaceChildren(
    ...study.readings.map(({ slug, headline, summary }) =>
      h(
        'li',
        { title: summary },
        h('span', {}, headline),
        h(
          'button',
          { type: 'button', title: 'Forget this report', 'aria-label': `Forget ${headline}`, onclick: () => void forget(slug) },
          '×',
        ),
      ),
    ),
  );
}

function readAgain(wait: number): void {
  clearTimeout(reading);
  reading = setTimeout(() => void readStudy(), wait);
}

/** Reads how far the study is, again and again while it runs. */
async function readStudy(): Promise<void> {
  const study = await api<StudyState>('GET', undefined, '/study').catch(() => undefined);
  if (!study) return;
  drawStudy(study);
  if (study.studying) readAgain(AGAIN_MS);
}

async function start(): Promise<void> {
  $('#peStudyStart').disabled = true;
  try {
    drawStudy(await write<StudyState>('POST', {}, '/study'));
    readAgain(FIRST_AGAIN_MS);
  } catch (failure) {
    complain(failure);
    $('#peStudyStart').disabled = false;
  }
}

async function readReport(): Promise<void> {
  const link = $('#peReadLink').value.trim();
  if (!link) return;
  const button = $('#peRead');
  button.disabled = true;
  say('Z.U.N.T reads the press report…');
  try {
    const study = await write<StudyState>('POST', { link }, '/study/readings');
    drawStudy(study);
    if ($('#peReadLink').value.trim() === link) $('#peReadLink').value = '';
    const headline = study.readings[0]?.headline;
    say(`Z.U.N.T read ${headline ? `“${headline}”` : 'the report'}`);
  } catch (failure) {
    complain(failure);
  } finally {
    button.disabled = false;
  }
}

export function bindStudy(): void {
  hub.readStudy = readStudy;
  $('#peStudyStart').addEventListener('click', () => void start());
  $('#peLearnt').addEventListener('toggle', ({ newState }) => newState === 'open' && beginIn($('#peLearnt')));
  $('#peRead').form!.addEventListener('submit', (event) => {
    event.preventDefault();
    void readReport();
  });
  void readStudy();
}
