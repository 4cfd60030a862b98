// The drafting service: letters, texts that are reworked, and greeting cards.
import type { GreetingCardReply } from '#letter/rules/cards.ts';
import { DRAFT_ACTIONS, type ZuntDraftReply } from '#page/rules/zunt-draft.ts';
import { readText } from '../base/heavy-work/long-texts.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { drafted, greetingCard } from './drafting.ts';

const PROMPT = textUpTo(20_000);
const RULES = new URL('./drafting.ts', import.meta.url);

export function draftingRoutes(app: App, platform: Platform): void {
  app.post('/api/zunt/draft', async (asked) => {
    const given = await readFields(asked, {
      action: oneOf(...DRAFT_ACTIONS),
      prompt: PROMPT,
      context: textUpTo(2_000_000),
      format: textUpTo(100),
      profile: text,
      language: textUpTo(200),
    });
    const { display_name: writer } = requireMailbox(platform, asked.get('person'), given.profile);
    if (!given.prompt.trim()) refuse(400, 'Please say what the text should be about.');
    const reply =
      (await readText(RULES, drafted, given, writer)) ??
      refuse(422, 'I add sentences, and make a letter shorter, more formal or better. Other changes you make on the page.');
    return asked.json(reply satisfies ZuntDraftReply);
  });

  app.post('/api/zunt/greeting-card', async (asked) => {
    const { prompt } = await readFields(asked, { prompt: PROMPT, language: textUpTo(200) });
    if (!prompt.trim()) refuse(400, 'Write who the card is for and the occasion.');
    return asked.json(greetingCard(prompt, asked.get('person').name) satisfies GreetingCardReply);
  });
}
