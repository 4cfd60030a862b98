// The last step of the company road: the project document, and the company is formed.
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { closedMeanwhile } from '#page/forms/closed-meanwhile.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { api, change } from './api.ts';
import { crew } from './crew.ts';
import { COMPANY } from './page.ts';
import { act, day, note, sayMeanwhile } from './parts.ts';
import { projectField, projectFile } from './project-file.ts';
import { money } from './rules/numbers.ts';

export const formPart = (application: CompanyApplication, register: CorporateState, line: HTMLElement): HTMLElement =>
  lasting('formation', [], () => ({ node: drawFormation(application, register, line) }));

function drawFormation({ id, paid }: CompanyApplication, register: CorporateState, line: HTMLElement): HTMLElement {
  const document = projectField('Project document · PDF, Word or text', true);
  return h(
    'section',
    { class: 'xr-step', 'data-road': 'form' },
    h('h3', {}, 'Form the company'),
    note(paid && paid.amount !== '0.00' ? `Fees paid: ${money(paid.amount)} · ${day(paid.at)}` : 'No fees were due.'),
    document,
    crew(register.formation.board),
    h(
      'div',
      { class: 'xr-do' },
      act('Form the company', 'primary', line, async () => {
        const project = await projectFile(document.querySelector('input')!, true);
        await closedMeanwhile(
          () => id,
          async () => {
            if (!(await isWrittenSaved(id))) return;
            sayMeanwhile(line, 'Z.U.N.T is writing the project document…');
            // The page shows the company in its application's place.
            await change(() => api<CorporateState>(`${COMPANY}/formation`, { application: id, project }));
          },
        );
      }),
    ),
  );
}
