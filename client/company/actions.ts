// What the sections of a company do when a button is pressed.
import { formatDate } from '#page/drawing/format.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { h } from '#ui/h.ts';
import { companyCall } from './calls.ts';
import type { CompanyRecord, CorporateState } from './rules/records.ts';
import type { StepCall } from './rules/steps.ts';

export const companyPath = ({ id }: CompanyRecord, path: string): string => `/${encodeURIComponent(id)}/${path}`;
/** A step that can come again, such as papers sent once more after they came back, is known by when the company last changed. */
export const takeStep = (company: CompanyRecord, { path, body, method }: StepCall): Promise<CorporateState | null> =>
  companyCall(companyPath(company, path), body, method, JSON.stringify([body, company.updatedAt]));
/** The same for what holds of the company from then on, as it stands on the screen; it says nothing where its data was not saved. */
export const takeStepAsWritten = async (company: () => CompanyRecord, call: StepCall): Promise<CorporateState | null> =>
  (await isWrittenSaved(company().id)) ? takeStep(company(), call) : null;
export const full = (time: string | undefined): string => formatDate(time, true);

/** Keeps a button from being pressed twice while its call runs. */
export async function during<Result>(button: HTMLButtonElement, work: () => Promise<Result>, label = ''): Promise<Result> {
  setLoading(button, true, label);
  try {
    return await work();
  } finally {
    setLoading(button, false);
  }
}

/** For a decision and the note that explains it. What is written there stays for this tab until it is made. */
export const decision = (about: string, ...parts: HTMLElement[]): HTMLFormElement =>
  h('form', { class: 'company-ask', 'aria-label': about, 'data-kept-form': '', onsubmit: (event) => event.preventDefault() }, ...parts);

export function action(label: string, work: (button: HTMLButtonElement) => unknown): HTMLButtonElement {
  const button = h('button', { class: 'button', type: 'button' }, label);
  button.addEventListener('click', () => void work(button));
  return button;
}
