// What the composer asks of the server: drafts, uploads in pieces, and sending.
import type { DraftAnswer } from '#composer/rules/records.ts';
import { judgeSend } from '#composer/rules/send-answer.ts';
import { oneByOne } from '../base/files/large-bodies.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { fieldsOf, flag, number, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { mailboxesOf, requireMailbox } from '../mail/mailboxes.ts';
import {
  deleteDraft,
  draftSignatures,
  draftSources,
  draftStateTables,
  draftsHeard,
  draftTables,
  draftWaits,
  dropDraftsOf,
  leaveReached,
  sourceOf,
} from './drafts.ts';
import { keptFilesOf, withKeptPictures } from './kept-contents.ts';
import { type FindFile, messageFields } from './message.ts';
import { readDraft } from './open-draft.ts';
import { saveDraft } from './save-draft.ts';
import { earlierAnswer, sendMessage, sendTables, sentDraftIndex, sentDraftTables, sentMessageTables } from './sending.ts';
import { beginUpload, dropUpload, keepPiece, readUpload, uploadTables } from './uploads.ts';

const draftFields = {
  ...messageFields,
  draftId: text,
  requestId: textUpTo(100),
  edits: (given: unknown, name: string) => optional(number)(given, name) ?? 0,
  version: text,
  unsent: optional(flag),
  late: optional(flag),
};
const sendFields = {
  ...messageFields,
  confirmation_phrase: text,
  requestId: textUpTo(100),
  message: textUpTo(100),
  draftId: text,
  draftVersion: text,
  knowsSent: optional(flag),
};

export const composer: Subsystem = {
  name: 'composer',
  tables: [
    draftTables,
    uploadTables,
    sendTables,
    draftStateTables,
    sentMessageTables,
    draftSignatures,
    draftWaits,
    draftsHeard,
    sentDraftTables,
    sentDraftIndex,
    draftSources,
  ],
  routes(app, platform) {
    /** What is still going on: whoever asks once more waits for the same answer. */
    const running = new Map<string, Promise<unknown>>();
    function together<Answer>(request: string, work: () => Promise<Answer>): Promise<Answer> {
      const answer = (running.get(request) as Promise<Answer> | undefined) ?? work().finally(() => running.delete(request));
      running.set(request, answer);
      return answer;
    }

    // A draft whose files are large comes in pieces.
    app.post('/api/mail/draft', async (asked) => {
      const person = asked.get('person');
      const { pieces, ...sent } = await readFields(asked, { ...draftFields, pieces: optional(text) });
      const save = (given: typeof sent, arrived?: FindFile): Promise<DraftAnswer> => {
        requireMailbox(platform, person, given.profile);
        return saveDraft(platform, mailboxesOf(platform, person), given, arrived);
      };
      if (!pieces) return asked.json(await save(sent));
      const saved = (): Promise<DraftAnswer> =>
        oneByOne(async () => {
          const answer = await readUpload(platform, person, pieces, (body, arrived) => save(fieldsOf(body, draftFields), arrived));
          dropUpload(platform, pieces);
          return answer;
        });
      return asked.json(await together(`draft ${person.id} ${pieces}`, saved));
    });
    app.get('/api/mail/draft/:id', async (asked) => {
      const person = asked.get('person');
      const { id } = requireMailbox(platform, person, asked.req.query('profile'));
      return asked.json(await readDraft(platform, mailboxesOf(platform, person), id, asked.req.param('id')));
    });
    app.delete('/api/mail/draft/:id', (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.query('profile'));
      deleteDraft(platform, mailbox, asked.req.param('id'), asked.req.query('version'));
      return asked.json({});
    });

    app.post('/api/mail/send/pieces', async (asked) => {
      const { size } = await readFields(asked, { size: number });
      return asked.json(await beginUpload(platform, asked.get('person'), size));
    });
    app.put('/api/mail/send/pieces/:id', async (asked) => {
      const bytes = new Uint8Array(await asked.req.arrayBuffer());
      await keepPiece(platform, asked.get('person'), asked.req.param('id'), Number(asked.req.query('offset')), bytes);
      return asked.json({});
    });

    app.post('/api/mail/send', async (asked) => {
      const person = asked.get('person');
      const own = mailboxesOf(platform, person);
      const { pieces, ...whole } = await readFields(asked, { ...sendFields, pieces: optional(text) });
      const request = pieces ?? (whole.requestId || crypto.randomUUID());
      const answered = earlierAnswer(platform, own, request);
      if (answered) return asked.json(answered);
      const send = async (sent: typeof whole, arrived?: FindFile) => {
        const { confirmation_phrase, requestId, message: name, draftId, draftVersion, knowsSent, ...given } = sent;
        if (confirmation_phrase !== platform.settings.mailConfirmation) refuse(400, 'This send was not confirmed.');
        const draft = { requestId: name, draftId };
        const message = withKeptPictures(platform, own, given, draft);
        const ofDraft = keptFilesOf(platform, own, draft);
        const kept: FindFile = (file) => arrived?.(file) ?? ofDraft(file);
        const mailbox = requireMailbox(platform, person, message.profile);
        if (mailbox.is_off) refuse(403, 'This mailbox is blocked. Ask your administrator to switch it on again.');
        const answer = await sendMessage(platform, mailbox, message, request, {
          name,
          draft: sourceOf(platform, own, draft),
          knowsSent,
          kept,
        });
        const judgement = judgeSend(answer);
        if (judgement.done) dropDraftsOf(platform, own, { message: name, draftId, draftVersion });
        else if (judgement.reached) leaveReached(platform, own, { message: name, draftId, draftVersion }, judgement.reached);
        if (pieces) dropUpload(platform, pieces);
        return answer;
      };
      const sent = () =>
        pieces
          ? oneByOne(async () => readUpload(platform, person, pieces, (body, arrived) => send(fieldsOf(body, sendFields), arrived)))
          : send(whole);
      return asked.json(await together(`${person.id} ${request}`, sent));
    });
  },
};
