// The design of a company's stock certificates: kept on the device until there is an application or a company, which then keeps it.
import type { CorporateState } from '#company/rules/records.ts';
import { isFixed } from '#company/rules/steps.ts';
import { recall, remember } from '#page/device/device-storage.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { api, change, readAgain } from '../api.ts';
import { APPLY, COMPANY, corporate, page, reading } from '../page.ts';
import { inWidths, ROW_SIZE } from './sides.ts';

const KEPT = 'zunt-register-design';

/** What the choice is for: the open company on the tab of those that exist, elsewhere the open application as long as it is on its way. */
function openRecord(): { path: string; design: string } | undefined {
  const { tab, open } = page.state;
  const isReform = tab === 'reform';
  const found = isReform
    ? corporate()?.companies.find(({ id, formation }) => id === open.reform && !formation)
    : corporate()?.applications.find(({ id, status }) => id === open.plc && status !== 'formed');
  return found && { path: `${isReform ? COMPANY : APPLY}/${encodeURIComponent(found.id)}`, design: found.design };
}

/** The design of the open company, once its certificates keep it. */
function lastingDesign(): string | undefined {
  const { tab, open } = page.state;
  const { companies = [], applications = [] } = corporate() ?? {};
  const company = companies.find(({ id }) => id === open[tab]);
  if (!company || !(company.formation || isFixed(company))) return undefined;
  return applications.find(({ companyId }) => companyId === company.id)?.design ?? company.design;
}

export function chosenDesign(): string {
  const known = (page.config.designs ?? []).map(({ id }) => id);
  return [lastingDesign(), openRecord()?.design, recall(KEPT), known[0]].find((id) => id && known.includes(id)) ?? '';
}

const choices = newest();
let sending: Promise<unknown> = Promise.resolve();

/** Choices go one after the other, or a repeated one would put an older design back. */
async function chooseDesign(design: string, button: HTMLButtonElement): Promise<void> {
  remember(KEPT, design);
  markChosen();
  if (reading()) return;
  const isWanted = choices();
  button.disabled = true;
  try {
    // The open record may still be on its way.
    if (!corporate()) await readAgain();
    const record = openRecord();
    if (!record) return;
    const send = (): Promise<void> => change(() => api<CorporateState>(`${record.path}/design`, { design }, 'PUT', { isWanted }));
    const mine = sending.then(send);
    sending = mine.catch(() => {});
    await mine;
  } catch (failure) {
    if (isWanted()) button.title = (failure as Error).message;
  } finally {
    button.disabled = false;
    markChosen();
  }
}

export function designSide({ id }: { id: string }, index: number): HTMLElement {
  const picture = `/exchange/register/certificate-designs/${encodeURIComponent(id)}.jpg`;
  const name = `Stock Certificate · design ${index + 1}`;
  const choose = h(
    'button',
    { class: 'button xr-design-choose', type: 'button', 'data-reads': '', 'data-design': id, 'data-name': name },
    'Choose',
  );
  choose.addEventListener('click', () => void chooseDesign(id, choose));
  return h(
    'figure',
    { class: 'xr-design' },
    h('img', {
      srcset: inWidths(picture),
      sizes: ROW_SIZE,
      src: picture,
      alt: `${name} · SAMPLE`,
      loading: index > 1 ? 'lazy' : 'eager',
      width: 1414,
      height: 1000,
    }),
    choose,
    h('figcaption', {}, name),
  );
}

export function markChosen(): void {
  const chosen = chosenDesign();
  const isLasting = !!lastingDesign();
  for (const button of document.querySelectorAll<HTMLButtonElement>('.xr-design-choose')) {
    const isChosen = button.dataset.design === chosen;
    button.textContent = isChosen ? 'Chosen ✓' : 'Choose';
    button.ariaLabel = `${isChosen ? 'Chosen' : 'Choose'}: ${button.dataset.name}`;
    button.ariaPressed = String(isChosen);
    button.hidden = isLasting && !isChosen;
    button.closest('.xr-design')!.classList.toggle('is-chosen', isChosen);
  }
}
