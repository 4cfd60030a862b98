// The application of somebody who has no identity documents: what they said, and the conversation with them.
import { type AssistedApplication, type AssistedSubmission, type KycReview, kycBirthLabel } from '#identity-check/rules/review.ts';
import { bookingIds } from '#page/sending/booking-ids.ts';
import { h } from '#ui/h.ts';
import { render } from '../page.ts';
import { folded, form, formNamed, KEPT } from '../parts.ts';
import { when } from '../when.ts';
import { askKyc } from './review.ts';

const QUESTIONS: Record<string, string> = {
  'known-as': 'Names used',
  'supporting-history': 'Supporting history',
  'account-purpose': 'Use of DEZEZir',
};
const ROLES: Record<string, string> = { applicant: 'Applicant', reviewer: 'Review team' };

interface Message {
  isSending: boolean;
  said: string;
}
const messages = new Map<string, Message>();

async function send(id: string, typed: string, done: () => unknown): Promise<void> {
  const text = typed.trim();
  const message = messages.get(id)!;
  if (!text || message.isSending) return;
  Object.assign(message, { isSending: true, said: 'Saving message…' });
  render();
  try {
    // It is there again after a reload, also where only its answer was lost.
    await askKyc(`/${encodeURIComponent(id)}/assisted/messages`, { text }, bookingIds);
    message.said = 'Message saved.';
    formNamed(`message ${id}`)?.reset();
    done();
  } catch (failure) {
    message.said = (failure as Error).message || 'The message could not be saved. Try again.';
  }
  message.isSending = false;
  render();
}

const terms = (facts: readonly (readonly [string, string | undefined])[]): HTMLElement =>
  h(
    'dl',
    { class: 'bk-terms' },
    facts.flatMap(([term, value]) => (value === undefined ? [] : [h('dt', {}, term), h('dd', {}, value)])),
  );

const told = (name: string, entries: readonly { head: string; at: string; text: string }[]): HTMLElement =>
  h(
    'ol',
    { class: 'bk-told', 'aria-label': name },
    entries.map(({ head, at, text }) => h('li', {}, h('strong', {}, head), h('time', {}, at), h('p', {}, text))),
  );

const by = (at: string, who: string | undefined): string => [when(at), who].filter(Boolean).join(' · ');

function submission(id: string, one: AssistedSubmission, place: number): HTMLElement {
  const { submittedAt, reopenedAt, profile, reason, declaration, residenceDescription, answers } = one;
  return folded(
    `submission ${id} ${place}`,
    [`Submission ${place + 1} · ${when(submittedAt)}`],
    terms([
      ['Reopened', by(reopenedAt, one.by)],
      ['Name', profile.legalName || '—'],
      ['Date of birth', kycBirthLabel(profile)],
      ['Nationality · residence', `${profile.nationality || '—'} · ${profile.residenceCountry || '—'}`],
      ['Reason', reason || '—'],
      ['Declaration as submitted', declaration],
      ['Where to reach the applicant', residenceDescription],
    ]),
    told(
      'Answers as submitted',
      answers.map(({ questionId, at, text }) => ({ head: QUESTIONS[questionId] ?? questionId, at: when(at), text })),
    ),
  );
}

function messageForm(id: string, done: () => unknown): HTMLElement {
  const message = messages.get(id) ?? { isSending: false, said: '' };
  messages.set(id, message);
  return form(
    { name: `message ${id}`, mark: KEPT },
    ({ text = '' }) => send(id, text, done),
    h(
      'label',
      { class: 'field whole' },
      'Message to applicant',
      h('textarea', {
        name: 'text',
        rows: 3,
        required: true,
        maxlength: 2000,
        disabled: message.isSending,
        'aria-label': 'Message to applicant',
      }),
    ),
    h('button', { class: 'button', name: 'send', disabled: message.isSending }, 'Send message'),
    h('p', { class: 'quiet', 'aria-live': 'polite' }, message.said),
  );
}

const facts = ({ id, reason, declaration, residenceDescription, language, consentAt, connection, submittedAt }: AssistedApplication) =>
  [
    ['Application', id],
    ['Reason', reason],
    ['Declaration', declaration],
    ['Where to reach the applicant', residenceDescription],
    ['Language', language],
    ['Consent recorded', when(consentAt)],
    ['Registration connection IP', connection && `${connection.address} · ${when(connection.at)}`],
    ['Submitted', submittedAt ? when(submittedAt) : 'In progress'],
  ] as const;

/** Nothing for a check with documents. `done` runs after a message was kept. */
export function assistedReview({ id, assisted, decisionHistory = [] }: KycReview, done: () => unknown): HTMLElement[] {
  if (!assisted) return [];
  const { submissionHistory } = assisted;
  return [
    h('h3', {}, 'REGISTRATION WITHOUT ID DOCUMENTS'),
    terms(facts(assisted)),
    told(
      'Registration conversation',
      assisted.messages.map(({ role, at, text }) => ({ head: ROLES[role] ?? 'ChatIXO', at: when(at), text })),
    ),
    messageForm(id, done),
    ...(submissionHistory.length
      ? [h('h3', {}, 'Previous submissions'), ...submissionHistory.map((one, place) => submission(id, one, place))]
      : []),
    ...(decisionHistory.length ? [h('h3', {}, 'Review history'), reviewHistory(decisionHistory)] : []),
  ];
}

export const reviewHistory = (history: NonNullable<KycReview['decisionHistory']>): HTMLElement =>
  told(
    'Review history',
    history.map(({ decision, at, by: who, note }) => ({ head: decision, at: by(at, who), text: note })),
  );
