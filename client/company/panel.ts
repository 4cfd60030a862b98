// The company panel: which company is chosen, how far it has come, and its sections. It is drawn from each answer of the register.
import './company.css';
import { ownKey } from '#page/device/own-key.ts';
import { listState } from '#page/drawing/list-state.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { keepForms } from '#page/forms/kept-forms.ts';
import { hearOtherWindows } from '#page/window-channel.ts';
import { beginIn } from '#ui/begin-in.ts';
import { drawList } from '#ui/draw-list.ts';
import { fill, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { typePoints } from '#ui/type-points.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { companyBoard, companyMeetings } from './board.ts';
import { companyBooksSection } from './books/section.ts';
import { followRegister, REGISTER, readRegister } from './calls.ts';
import { companyForm, companyOnItsWay } from './data-form.ts';
import { companyDocuments } from './documents.ts';
import { $ } from './dom.ts';
import { offer } from './offer.ts';
import { companyReview } from './review.ts';
import { type CompanyRecord, type CorporateState, FILING, RESOLUTION, STEP } from './rules/records.ts';
import { followRedraws, type Section, say } from './section.ts';
import { companyStaffSection } from './staff/section.ts';
import { companyCodes, companyConvert, companyLawFirm, companyUploadStep } from './way.ts';
import { companyAccount } from './xchg/account.ts';
import { companyAssets } from './xchg/assets.ts';
import { companyDebt } from './xchg/debt.ts';
import { companyFuturesSection } from './xchg/futures.ts';
import { companyExchange } from './xchg/listing.ts';

const NEW = 'new';

/** A company's id; `new` for the empty form, and empty when there is nothing to choose. */
let companyChosen = '';
let companyLast: CorporateState | undefined;

/** In their order. */
const SECTIONS: readonly (() => Section)[] = [
  companyBoard,
  companyMeetings,
  companyForm,
  companyConvert,
  () => companyUploadStep(FILING, 'Local register', 'The local register’s confirmation of the share conversion.', STEP.filing),
  () => companyUploadStep(RESOLUTION, 'Shareholder resolution', 'The resolution, notarised and apostilled.', STEP.resolution),
  companyLawFirm,
  companyCodes,
  companyAccount,
  companyAssets,
  companyExchange,
  companyDebt,
  companyFuturesSection,
  companyBooksSection,
  companyStaffSection,
  companyDocuments,
];

/** Whatever is chosen, and also for reviewers without a company. */
const review = companyReview();

/** Each company keeps its sections, with what was typed there, while another one is shown. */
const kept = new Map<string, Section[]>();

function companyParts(id: string): Section[] {
  const parts = kept.get(id) ?? SECTIONS.map((make) => make());
  kept.set(id, parts);
  return parts;
}

export async function readCompanies(): Promise<void> {
  if (companyChosen === NEW) companyChosen = '';
  const body = $('#companyBody');
  if (!companyLast)
    body.replaceChildren(h('div', { class: 'state' }, h('span', { class: 'spinner', role: 'status', 'aria-label': 'Loading' })));
  try {
    await readRegister();
  } catch (failure) {
    toast((failure as Error).message, 'error');
    if (companyLast) return;
    const again = h('button', { class: 'button', type: 'button', onclick: () => void readCompanies() }, 'Try again');
    const state = listState('No companies to show yet', 'The register could not be read.', 'i-building-2');
    state.append(again);
    body.replaceChildren(state);
  }
}

export async function chooseCompany(id: string): Promise<void> {
  // What is written for the next company must not stand in the form of the one before it.
  const sent = id === NEW && companyChosen !== NEW && companyOnItsWay();
  if (sent) {
    const isUntouched = untouched();
    setLoading($('#companyNew'), true);
    await sent;
    setLoading($('#companyNew'), false);
    if (!isUntouched()) return;
  }
  companyChosen = id;
  redraw();
  // Its button has gone, and the keyboard with it.
  if (id === NEW) beginIn($('#companyBody'));
}

/** They stand below all sections of a company, and what was received lately stands among what still waits. */
export function showReviews(): void {
  const first = review.node.querySelector('.company-review > :not([hidden]) input')?.closest('.company-review') ?? review.node;
  first.scrollIntoView();
  first.querySelector('button')?.focus({ preventScroll: true });
}

const redraw = (): void => {
  if (companyLast) renderCompanies(companyLast);
};

function choose({ companies, created, registered }: CorporateState): void {
  const made = created && kept.get(NEW);
  if (made) {
    // The form of the new company goes on as its own.
    kept.set(created, made);
    kept.delete(NEW);
  }
  // Somebody may have gone on to another company meanwhile.
  if (created && companyChosen === NEW) companyChosen = created;
  if (companyChosen !== NEW && !companies.some(({ id }) => id === companyChosen))
    companyChosen = companies[0]?.id ?? (registered ? NEW : '');
  for (const id of kept.keys()) if (id !== NEW && !companies.some((company) => company.id === id)) kept.delete(id);
}

function renderCompanies(state: CorporateState): void {
  choose(state);
  companyLast = { ...state, created: '' };
  const company = state.companies.find(({ id }) => id === companyChosen);
  drawChoice(state);
  drawWay(state, company);

  const own = state.registered && companyChosen ? companyParts(companyChosen) : [];
  const parts = state.review.length > 0 ? [...own, review] : own;
  const body = $('#companyBody');
  const isOther = body.dataset.company !== companyChosen;
  body.dataset.company = companyChosen;
  fill(
    body,
    ...parts.map((part, place) => lasting(part === review ? 'review' : `section-${place}`, [part], () => part, { company, state })),
  );
  if (isOther) body.scrollTop = 0;
}

function drawChoice({ companies, registered, review: reviews }: CorporateState): void {
  const choice = $('#companyChoice');
  const choices = companies.map(({ id, symbol, name, no }): [string, string] => [
    id,
    [symbol, name || 'Company', no].filter(Boolean).join(' · '),
  ]);
  if (companyChosen === NEW) choices.push([NEW, 'New company']);
  offer(choice, choices);
  choice.hidden = choices.length === 0;
  choice.value = companyChosen;
  $('#companyNew').hidden = !registered || companyChosen === NEW;
  $('#companyFormNew').hidden = !registered;
  $('#companyReviews').hidden = reviews.length === 0;
}

function drawWay({ registered }: CorporateState, company: CompanyRecord | undefined): void {
  const steps = company?.steps ?? [];
  const done = steps.filter((step) => step.done).length;
  say($('#companySymbol'), company?.symbol ?? '');
  const proposed = company?.name && company.name !== company.data.issuer ? `${company.data.issuer} is proposed` : '';
  say($('#companyName'), [company?.symbol && company.name, proposed].filter(Boolean).join(' · '));
  $('#companyState').textContent = !registered
    ? 'Register first: companies are kept by registered users.'
    : !company
      ? 'Fill in the company and save.'
      : company.ready
        ? 'Ready for ZUNT XCHG.'
        : `${done} of ${steps.length} steps done.`;
  drawList($('#companySteps'), steps, {
    key: ({ label }) => label,
    mark: (step) => String(step.done),
    draw: ({ label, done: isDone }) =>
      h(
        'li',
        { class: isDone ? 'is-done' : '' },
        isDone && icon('i-check'),
        isDone && h('span', { class: 'visually-hidden' }, 'Done: '),
        h('span', {}, label),
      ),
  });
  $('#companySteps').hidden = steps.length === 0;
}

typePoints($('#contactCompanyPanel'));
followRegister(renderCompanies);
const isOpen = (): boolean => !$('#contactCompanyPanel').hidden;
followRedraws(() => isOpen() && redraw());
// What is typed about something that is there already lives as long as the page; the company's data is kept by its own form.
const forms = keepForms($('#contactCompanyPanel'), () => ownKey('zunt-company-form:') + companyChosen);
unfinished({
  isAtRisk: () =>
    Array.from($('#contactCompanyPanel').querySelectorAll('form')).some(
      (form) => window.zuntWindowClose?.dirty(form) && !forms.isKept(form),
    ),
});
const lookAgain = (): void => void (isOpen() && readRegister().catch(() => {}));
hearOtherWindows('record-saved', ({ record }) => record === REGISTER && lookAgain());
// Lawyers, counsel and reviewers decide elsewhere.
addEventListener('focus', lookAgain);
