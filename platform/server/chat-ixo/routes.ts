// The chat's assistant: what the server can do for it, and help with the words of a message.
import { type ChatIxoStatus, type LanguagesAnswer, REWRITINGS, type RewritingAnswer } from '#chat-ixo/rules/records.ts';
import { list, oneOf, readFields, text, textUpTo } from '../base/fields.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { languagesOf, rewritten } from './words.ts';

const MESSAGE = textUpTo(20_000);

export const chatIxo: Subsystem = {
  name: 'chat-ixo',
  tables: [],
  routes(app) {
    app.get('/api/chat-ixo/status', (asked) => asked.json({ text: true, listen: false, speak: false } satisfies ChatIxoStatus));

    app.post('/api/chat-ixo/assist', async (asked) => {
      const { task, ...request } = await readFields(asked, {
        task: oneOf('languages', ...REWRITINGS),
        text: MESSAGE,
        language: text,
        style: list(MESSAGE),
        heard: list(MESSAGE),
      });
      if (task === 'languages') return asked.json(languagesOf(request) satisfies LanguagesAnswer);
      if (!request.text.trim()) refuse(400, 'Write your message first.');
      return asked.json(rewritten({ task, ...request }) satisfies RewritingAnswer);
    });
  },
};
