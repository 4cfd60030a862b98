// The chat's assistant: what the server can do for it, and help with the words of a message.
import {
  type ChatIxoStatus,
  type CommandAnswer,
  type HeardAnswer,
  type InterpretAnswer,
  type LanguagesAnswer,
  REWRITINGS,
  type RewritingAnswer,
} from '#chat-ixo/rules/records.ts';
import { readText } from '../base/heavy-work/long-texts.ts';
import { upTo } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Field, list, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { interpreted, languagesOf, ordered, rewritten } from './words.ts';

const WORDS = new URL('./words.ts', import.meta.url);
const MESSAGE = textUpTo(20_000);
/** How somebody writes shows in the beginning of a message. Pages of earlier releases send long ones whole. */
const SAMPLE: Field<string> = (given, name) => text(given, name).slice(0, 2000);
const LARGEST_RECORDING = 8_000_000;
const RECORDINGS = ['audio/wav', 'audio/webm', 'audio/ogg', 'audio/mp4'];
const EXAMPLE_SENTENCE: Record<string, string> = {
  en: 'This is an example sentence, since nothing here understands speech.',
  de: 'Das ist ein Beispielsatz, denn hier versteht nichts Gesprochenes.',
};

export const chatIxo: Subsystem = {
  name: 'chat-ixo',
  tables: [],
  routes(app) {
    app.get('/api/chat-ixo/status', (asked) => asked.json({ text: true, listen: true, speak: false } satisfies ChatIxoStatus));

    app.post('/api/chat-ixo/assist', async (asked) => {
      const { task, mine, other, ...request } = await readFields(asked, {
        task: oneOf('languages', 'interpret', 'command', ...REWRITINGS),
        mine: text,
        other: text,
        text: MESSAGE,
        language: text,
        style: list(SAMPLE),
        heard: list(SAMPLE),
      });
      if (task === 'languages') return asked.json((await readText(WORDS, languagesOf, request)) satisfies LanguagesAnswer);
      if (!request.text.trim()) refuse(400, 'Write your message first.');
      if (task === 'interpret') return asked.json(interpreted({ text: request.text, mine, other }) satisfies InterpretAnswer);
      if (task === 'command') return asked.json(ordered(request.text) satisfies CommandAnswer);
      return asked.json(rewritten({ task, ...request }) satisfies RewritingAnswer);
    });

    // Nothing here understands speech. What comes is checked as it would be, and an example sentence answers.
    app.post('/api/chat-ixo/transcribe', upTo(LARGEST_RECORDING), async (asked) => {
      const type = asked.req.header('Content-Type')?.split(';')[0] ?? '';
      if (!RECORDINGS.includes(type)) refuse(415, 'This recording has a format that IXO can not hear.');
      if ((await asked.req.arrayBuffer()).byteLength === 0) refuse(400, 'The recording is empty.');
      return asked.json({ text: EXAMPLE_SENTENCE[asked.req.query('language') ?? ''] ?? EXAMPLE_SENTENCE.en! } satisfies HeardAnswer);
    });
  },
};
