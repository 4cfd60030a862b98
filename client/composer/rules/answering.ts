// What a reply or a forwarded message begins with.
import type { MailAddress, MailSummary } from '#mail/rules/records.ts';
import type { ComposeMode } from './records.ts';

const OPENINGS: Partial<Record<ComposeMode, string>> = { reply: 'Re: ', replyAll: 'Re: ', forward: 'Fwd: ' };

/** The subject of an answer. One that says so already stays as it is. */
export function answerSubject(mode: ComposeMode, subject = ''): string {
  const opening = OPENINGS[mode] ?? '';
  return subject.toLowerCase().startsWith(opening.trim().toLowerCase()) ? subject : opening + subject;
}

/** The line above a quoted message. */
export const quoteLabel = (mode: ComposeMode): string => {
  const rule = '-'.repeat(10);
  return `${rule} ${mode === 'forward' ? 'Forwarded message' : 'Original message'} ${rule}`;
};

/** The lines that say what is quoted; only those that have something to say. */
export function quoteHead(
  { from, to, receivedAt, sentAt, subject }: Pick<MailSummary, 'from' | 'to' | 'receivedAt' | 'sentAt' | 'subject'>,
  write: { people(people: readonly MailAddress[]): string; date(date: string): string },
): string[] {
  const lines = [
    ['From', from ? write.people([from]) : ''],
    ['Date', write.date(receivedAt || sentAt)],
    ['Subject', subject],
    ['To', write.people(to ?? [])],
  ];
  return lines.flatMap(([name, value]) => (value ? [`${name}: ${value}`] : []));
}
