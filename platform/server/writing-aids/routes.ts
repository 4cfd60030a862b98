// Helps with what is being written: known slips of the pen, and lines that are improved, rewritten or translated. Plain rules stand in
// the place of a language model, so each line that they rewrite says that it is an example.
import type { PolishAnswer, SpellingAnswer } from '#writing-aids/rules/records.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { list, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { rewritten } from '../chat-ixo/words.ts';
import { MISSPELT } from './misspelt.ts';

const LONGEST_SPELLED = 30_000;
const MOST_BLOCKS = 2000;
const MOST_SIGNS = 200_000;
const MARK = / \(example [^()]*\)$/;
const WORD = /\p{L}+(?:['’]\p{L}+)*/gu;

function correctionsFor(words: string): SpellingAnswer['corrections'] {
  const found = new Map<string, string>();
  for (const [word] of words.matchAll(WORD)) {
    const small = word.toLowerCase();
    const right = MISSPELT.get(small);
    if (!right || found.has(word)) continue;
    const isCapital = word[0] !== small[0];
    found.set(word, isCapital ? right[0]!.toUpperCase() + right.slice(1) : right);
  }
  return [...found].map(([word, suggestion]) => ({ word, suggestion }));
}

export const writingAids: Subsystem = {
  name: 'writing-aids',
  tables: [],
  routes(app) {
    app.post('/api/zunt/spelling', async (asked) => {
      const { text: written } = await readFields(asked, { text: textUpTo(LONGEST_SPELLED) });
      return asked.json({ corrections: correctionsFor(written) } satisfies SpellingAnswer);
    });

    app.post('/api/zunt/polish', async (asked) => {
      const { task, language, blocks } = await readFields(asked, {
        task: oneOf('improve', 'rewrite', 'translate'),
        language: textUpTo(40),
        blocks: list(text, MOST_BLOCKS),
      });
      if (blocks.reduce((sum, block) => sum + block.length, 0) > MOST_SIGNS) refuse(413, 'This text is too long to be worked on at once.');
      const last = blocks.findLastIndex((block) => block.trim());
      const polished = blocks.map((block, at) => {
        const lines = block
          .split('\n')
          .map((line) => (line.trim() ? rewritten({ task, text: line, language, style: [], heard: [] }).text : line));
        // One mark is enough for the whole text.
        const marked = at === last ? lines.findLastIndex((line) => line.trim()) : -1;
        return lines.map((line, place) => (place === marked ? line : line.replace(MARK, ''))).join('\n');
      });
      return asked.json({ blocks: polished, ...(language && { language }) } satisfies PolishAnswer);
    });
  },
};
