// Somebody without identity documents tells the review team who they are, and both can write to each other about it.
import { randomUUID } from 'node:crypto';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { askNoMore, tellMember } from '../messenger/from-staff.ts';
import { assistedOf, keepAssisted } from './assisted.ts';
import { endReminder } from './review.ts';
import { decide, kycStatus } from './store.ts';

const MOST_WORDS = 4000;
const words = textUpTo(MOST_WORDS);
const ASKED = 'The review team wrote to you about your registration';
const WHERE = 'You can answer in your Vadozud Evereravo, under Identity.';

export function assistedRoutes(app: App, platform: Platform): void {
  const { database } = platform;

  app.post('/kyc/api/assisted', async (asked) => {
    const sent = await readFields(asked, {
      reason: words,
      declaration: words,
      residenceDescription: words,
      consent: flag,
      language: textUpTo(20),
      requestId: textUpTo(80),
    });
    const { id: person } = asked.get('person');
    const [reason, declaration, residenceDescription] = [sent.reason.trim(), sent.declaration.trim(), sent.residenceDescription.trim()];
    if (!reason || !declaration || !residenceDescription) refuse(400, 'Please answer all three questions.');
    if (!sent.consent) refuse(400, 'The review team needs your consent to look at this.', { field: 'consent' });
    once(asked, platform, sent.requestId, () => {
      const status = kycStatus(database, person);
      const before = assistedOf(database, person);
      if (!(before ? status.state === 'rejected' : status.open.id)) refuse(409, 'This step is not open now. What was sent is kept.');
      const now = new Date().toISOString();
      const earlier = before && {
        submittedAt: before.submittedAt,
        reopenedAt: now,
        profile: status.profile ?? {},
        reason: before.reason,
        declaration: before.declaration,
        residenceDescription: before.residenceDescription,
        answers: [],
      };
      keepAssisted(database, person, {
        ...{ id: person, submissionId: randomUUID(), reason, declaration, residenceDescription },
        ...{ language: sent.language, consentAt: now, submittedAt: now, messages: before?.messages ?? [] },
        submissionHistory: [...(before?.submissionHistory ?? []), ...(earlier ? [earlier] : [])],
      });
      // What was asked for has come, but for a step that is to come by itself.
      decide(database, person, status.decision?.steps?.length ? status.decision : undefined);
      endReminder(platform, person);
    });
    return asked.json(kycStatus(database, person));
  });

  const write = (person: string, role: 'applicant' | 'reviewer', said: string): void => {
    const application = assistedOf(database, person) ?? refuse(404, 'This application was not found');
    if (!said.trim()) refuse(400, 'There is nothing to send.');
    const message = { role, at: new Date().toISOString(), text: said.trim() };
    keepAssisted(database, person, { ...application, messages: [...application.messages, message] });
  };
  const message = { text: words, requestId: text };

  app.post('/kyc/api/assisted/messages', async (asked) => {
    const { id } = asked.get('person');
    const { text: said, requestId } = await readFields(asked, message);
    once(asked, platform, requestId, () => {
      write(id, 'applicant', said);
      // The decision stays as it was, and the check counts as changed: nobody decides on it without having read this.
      decide(database, id, kycStatus(database, id).decision);
      askNoMore(platform, id, ASKED);
    });
    return asked.json(kycStatus(database, id));
  });
  app.post('/admin/api/kyc/:id/assisted/messages', async (asked) => {
    const { text: said, requestId } = await readFields(asked, message);
    const [by, person] = [asked.get('person').id, asked.req.param('id')];
    once(asked, platform, requestId, () => {
      write(person, 'reviewer', said);
      tellMember(platform, { by, person, subject: ASKED, text: `${said.trim()}\n\n${WHERE}` });
    });
    return asked.json({});
  });
}
