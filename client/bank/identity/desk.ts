// Staff look at who members say they are, and decide.
import './identity.css';
import { type DocumentStep, KYC_STEP_NAMES, type SentStep } from '#identity-check/rules/kyc-status.ts';
import {
  KYC_FACE,
  KYC_LABEL,
  type KycListItem,
  type KycReview,
  kycBirthLabel,
  kycPlace,
  sanctionsText,
} from '#identity-check/rules/review.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { lasting, working } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { fieldInUse } from '#windows/keyboard/keyboard.ts';
import { longTable } from '../long-table.ts';
import { bank } from '../page.ts';
import { pickRow } from '../pick-row.ts';
import { say } from '../status-line.ts';
import { when } from '../when.ts';
import { assistedReview, reviewHistory } from './assisted.ts';
import { decisionBar } from './decision.ts';
import { askKyc, kyc, loadKyc, openKyc } from './review.ts';
import { kycThumbs } from './thumbs.ts';

/** The bank as it was when the list was last asked for: whatever changes there may have changed here too. */
let askedWith: unknown;

const again = (): void => void loadKyc();
/** Whoever decides with the keyboard goes on with the next person. */
async function goOn(isUntouched: boolean): Promise<void> {
  await loadKyc();
  if (isUntouched && !fieldInUse() && document.activeElement === document.body)
    bank.view.querySelector<HTMLElement>('.bk-kyc-list .bk-pick')?.focus();
}
const shownLabel = (state: string): string => KYC_LABEL[state] ?? state;

function line(item: KycListItem): HTMLTableRowElement {
  const { id, name, email, state, updatedAt, files } = item;
  const row = pickRow(name || email, () => void openKyc(id, true), []);
  row.firstElementChild!.append(h('small', {}, email));
  row.append(
    h('td', {}, shownLabel(state), h('small', { class: 'number' }, updatedAt.slice(0, 10))),
    h('td', {}, sanctionsText(item)),
    h('td', { class: 'thumbs' }, kycThumbs(id, files, again)),
  );
  return row;
}

interface Renewed {
  sources: Record<string, { count?: number; failed?: string }>;
  changed: number;
}

async function renew({ currentTarget }: Event): Promise<void> {
  const button = currentTarget as HTMLButtonElement;
  working.add(button);
  setLoading(button, true, 'Renew the sanctions lists');
  say('Renewing the sanctions lists…');
  try {
    const { sources, changed } = await askKyc<Renewed>('/sanctions/refresh', {});
    const told = Object.entries(sources).map(([id, { count, failed }]) =>
      failed ? `${id} not renewed (${failed})` : `${id} ${count} names`,
    );
    say(`Sanctions lists: ${[...told, `${changed} verification(s) changed.`].join(' · ')}`);
    await loadKyc();
  } catch (failure) {
    say((failure as Error).message, true);
  }
  setLoading(button, false);
  working.delete(button);
}

const day = (time: string | undefined): string => (time ?? '').slice(0, 10);
const lines = (...texts: (string | false | undefined)[]): HTMLElement[] => texts.filter(Boolean).map((text) => h('p', {}, text as string));

function documentOf({ id, documents }: KycReview, step: DocumentStep): (Node | string)[] {
  const { type, files } = documents[step];
  const captured = files.flatMap(({ capture, name }) =>
    capture ? [`${capture.side || name} · ${when(capture.capturedAt)} · ${kycPlace(capture.location, when)}`] : [],
  );
  return [h('span', {}, type || '—'), h('div', { class: 'thumbs' }, kycThumbs(id, { [step]: files }, again)), ...lines(...captured)];
}

function bioOf({ id, bio }: KycReview): (Node | string)[] {
  if (!bio) return ['—'];
  const { deviceVerified, location, face, needsReview, photos, verification, analysis } = bio;
  const scan = [
    `Face ID / fingerprint ${deviceVerified ? 'confirmed' : 'missing'} · ${kycPlace(location, when)}`,
    face.checked && `face check passed: straight on, then ${face.actions.map((action) => KYC_FACE[action] ?? action).join(', ')}`,
    needsReview && 'camera not judged',
  ];
  const live =
    verification &&
    (typeof verification === 'string'
      ? verification
      : [verification.state, verification.at && when(verification.at)].filter(Boolean).join(' · '));
  const { document: paper, face: judged, liveness } = analysis ?? {};
  const found = Object.entries({ ...paper?.checks, ...paper?.fields }).map(([name, value]) => `${name}: ${value}`);
  return [
    ...lines(scan.filter(Boolean).join(' · ')),
    h('div', { class: 'thumbs' }, kycThumbs(id, { bio: photos }, again)),
    ...lines(live && `Live reference check · ${live}`),
    ...(analysis
      ? [
          h('strong', {}, 'Local identity assessment'),
          ...lines(
            `Document: ${paper?.state || '—'} · Face: ${judged?.state || '—'} · Liveness: ${liveness?.signal || liveness?.state || '—'}`,
            ...found,
          ),
        ]
      : []),
  ];
}

function decisionOf({ decision, recheck }: KycReview): string {
  if (!decision) return recheck ? 'sent again after a rejection' : '—';
  const steps = decision.steps.map((step) => KYC_STEP_NAMES[step as SentStep] ?? step);
  return [decision.decision, day(decision.at), decision.note, steps.length > 0 && `send again: ${steps.join(', ')}`]
    .filter(Boolean)
    .join(' · ');
}

function detail(review: KycReview): HTMLElement {
  const { id, name, email, state, profile, screening, decisionHistory = [], assisted } = review;
  const facts: [string, (Node | string)[]][] = [
    ['State', [shownLabel(state)]],
    ['Legal name', [profile.legalName || '—']],
    ['Date of birth', [kycBirthLabel(profile)]],
    ['Nationality · residence', [`${profile.nationality || '—'} · ${profile.residenceCountry || '—'}`]],
    [KYC_STEP_NAMES.id, documentOf(review, 'id')],
    [KYC_STEP_NAMES.address, documentOf(review, 'address')],
    [KYC_STEP_NAMES.bio, bioOf(review)],
    [
      'Sanctions',
      screening
        ? [
            [screening.status, screening.listsAt && `lists of ${day(screening.listsAt)}`].filter(Boolean).join(' · '),
            ...lines(
              ...screening.hits.map(
                ({ source, label, years }) => `${source} · ${label}${years.length ? ` · born ${years.join('/')}` : ''}`,
              ),
            ),
          ]
        : ['—'],
    ],
    ['Decision', [decisionOf(review)]],
  ];
  return h(
    'section',
    { class: 'panel bk-kyc-detail', dataset: { key: `kyc ${id}` } },
    h('h2', {}, `VERIFICATION · ${name || email}`),
    h(
      'dl',
      { class: 'bk-terms' },
      facts.flatMap(([term, value]) => [
        h('dt', {}, term),
        h('dd', { class: term === 'Sanctions' && screening?.hits.length ? 'hit' : '' }, value),
      ]),
    ),
    assistedReview(review, again),
    !assisted && decisionHistory.length > 0 && [h('h3', {}, 'Review history'), reviewHistory(decisionHistory)],
    // After a decision it begins anew.
    lasting(`decision ${id}`, [decisionHistory.length, !assisted], () => decisionBar(review, { withReset: true, done: goOn }), review),
  );
}

export function verifications(): HTMLElement[] {
  if (askedWith !== bank.data) {
    askedWith = bank.data;
    void loadKyc();
  }
  const { items, failure, review, open } = kyc;
  // The same list while nothing has changed, as long tables want it.
  const waiting = items ? waitingOf(items) : [];
  const table = longTable(
    { count: waiting.length, from: 0, rows: waiting },
    {
      name: 'Identity verifications',
      class: 'bk-kyc-list',
      columns: ['Name · Username', 'State · Updated', 'Sanctions', 'Identity'],
      key: ({ id }) => id,
      line,
      open,
      empty: failure || (items ? 'Every user is verified.' : 'Loading…'),
    },
  );
  return [
    h(
      'div',
      { class: 'bk-bar' },
      h('h2', {}, 'IDENTITY VERIFICATIONS'),
      h('button', { class: 'button', type: 'button', onclick: (event) => void renew(event) }, 'Renew the sanctions lists'),
    ),
    h(
      'div',
      { class: 'panel bk-table bk-customers', tabindex: 0, role: 'region', 'aria-label': 'Identity verifications', dataset: { kyc: '' } },
      table,
    ),
    ...(open && review?.id === open ? [detail(review)] : []),
  ];
}

const waitingLists = new WeakMap<readonly KycListItem[], KycListItem[]>();
function waitingOf(items: readonly KycListItem[]): KycListItem[] {
  const known = waitingLists.get(items) ?? items.filter(({ state }) => state !== 'operative');
  waitingLists.set(items, known);
  return known;
}
