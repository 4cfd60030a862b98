// The assistant's side of the server. Plain rules answer; a language model would stand behind the same records.
import { randomBytes } from 'node:crypto';
import type { IxoCommandReply, IxoFeedbackReceipt } from '#ixo/rules/records.ts';
import { ixoPreviewDestination } from '#ixo/rules/routes.ts';
import { run } from '../base/data/database.ts';
import { readText } from '../base/heavy-work/long-texts.ts';
import { forGuests, refuseFromOthersPage, upTo } from '../base/people/access.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, oneOf, optional, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { page } from '../base/site/pages.ts';
import { documentText } from '../base/words/document-text.ts';
import { memberList } from '../mail/mailboxes.ts';
import { articlesOf } from '../press/articles.ts';
import { answerTo } from './answers.ts';
import { aboutFile } from './guide.ts';
import { namesTaken } from './names.ts';

const ANSWERS = new URL('./answers.ts', import.meta.url);

/** A file of 10 MB as text, and the conversation around it. */
const WITH_FILE = 15_000_000;
const DRAFT = textUpTo(1000);

/** Where the routes of a member's own part of the platform lead. */
const OWN_PLACES = new Map(
  Object.entries({
    'bank-access': '/bank',
    'new-account': '/bank?open=account',
    bookkeeping: '/my-shop',
    cloud: '/?embed=documents',
    compose: '/?embed=compose',
    contacts: '/?embed=contacts',
    hall: '/my-hall',
    identity: '/?embed=contacts',
    letters: '/?embed=letter',
    mail: '/?embed=mail',
    messages: '/?embed=messages',
    office: '/office',
    settings: '/?embed=settings',
    shop: '/my-shop',
    'shop-builder': '/my-shop',
    sphere: '/office',
  }),
);

export const ixo: Subsystem = {
  name: 'ixo',
  tables: [
    `create table if not exists ixo_reports (reference text primary key, person text not null, category text not null, area text not null, title text not null, description text not null, sent_at integer not null);
     create table if not exists ixo_learning (topic text not null, event text not null, times integer not null, primary key (topic, event));`,
  ],
  routes(app, platform) {
    const { database } = platform;

    app.get('/ixo/helper', forGuests, (asked) => page(asked, platform, 'ixo-helper'));
    app.get('/ixo/avatar3d/manifest.json', forGuests, (asked) => asked.json({ model: platform.settings.ixoModel || null }));
    app.get('/ixo/open/:place', (asked) => {
      const place = OWN_PLACES.get(asked.req.param('place'));
      if (!place) return asked.notFound();
      const { origin, searchParams } = new URL(asked.req.url);
      // The office holds no second one in a window. It opens what its own button of that name does.
      const isInOffice = new URL(asked.req.header('Referer') ?? '', origin).pathname === '/office';
      const target = new URL(isInOffice && place === '/office' ? '/?app=1&view=mail' : place, origin);
      // How the window shows it.
      for (const [name, value] of searchParams) target.searchParams.set(name, value);
      return asked.redirect(target.pathname + target.search);
    });

    app.post('/api/ixo/command', forGuests, upTo(WITH_FILE), async (asked) => {
      const request = await readFields(asked, {
        message: textUpTo(20_000),
        history: list(record({ role: oneOf('user', 'assistant'), content: textUpTo(20_000) }), 50),
        area: textUpTo(2000),
        mode: oneOf('guide', 'assistant', 'compose', 'team-message', 'letter', 'contact'),
        pageContext: record({ subject: textUpTo(20_000), bodyHtml: text, body: textUpTo(200_000) }),
        attachment: optional(record({ name: text, contentType: text, contentBase64: text })),
      });
      const { message, mode, pageContext, attachment } = request;
      if (!message.trim()) refuse(400, 'Please write what I can help with.');
      const answer = (reply: IxoCommandReply): Response => asked.json(reply);
      if (attachment) {
        const words = await documentText(Uint8Array.from(Buffer.from(attachment.contentBase64, 'base64')));
        return answer({ reply: aboutFile(attachment, words) });
      }
      const member = signedIn(asked, platform, 'member');
      if (member) refuseFromOthersPage(asked, member);
      if (!member && mode !== 'guide') refuse(401, 'Please sign in first.');
      const isTask = mode === 'assistant';
      const reply = await readText(ANSWERS, answerTo, {
        ...{ message, mode, pageContext, history: request.history, area: request.area },
        names: member ? namesTaken(platform, member.id, [message, ...request.history.map(({ content }) => content)]) : [],
        members: isTask ? memberList(database) : [],
        // The press is changed by administrators alone.
        articles: isTask && signedIn(asked, platform, 'admin')?.isAdmin ? articlesOf(database) : [],
      });
      return answer(reply.feedbackDraft && !member ? { reply: 'Please sign in first, so that ZUNT support can answer you.' } : reply);
    });

    app.post('/api/ixo/feedback', async (asked) => {
      const report = await readFields(asked, {
        category: DRAFT,
        area: DRAFT,
        title: DRAFT,
        description: textUpTo(20_000),
        confirmed: flag,
        requestId: text,
      });
      if (!report.confirmed) refuse(400, 'A report is sent once you have confirmed it.');
      const receipt = once(asked, platform, report.requestId, (): IxoFeedbackReceipt => {
        const reference = `ZS-${randomBytes(4).toString('hex').toUpperCase()}`;
        const { category, area, title, description } = report;
        run(
          database,
          'insert into ixo_reports values (?, ?, ?, ?, ?, ?, ?)',
          reference,
          asked.get('person').id,
          category,
          area,
          title,
          description,
          Date.now(),
        );
        return { reference, status: 'received' };
      });
      return asked.json(receipt);
    });

    app.post('/api/ixo/learning', forGuests, async (asked) => {
      const { topic, event } = await readFields(asked, { topic: text, event: oneOf('open', 'quick-question') });
      if (!ixoPreviewDestination(topic) || topic.startsWith('authorised:')) refuse(400, 'There is no such place.');
      run(database, 'insert into ixo_learning values (?, ?, 1) on conflict do update set times = times + 1', topic, event);
      return asked.json({});
    });
  },
};
