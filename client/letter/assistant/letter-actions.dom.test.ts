import { beforeEach, expect, test, vi } from 'vitest';
import type { Mailbox } from '#mail/rules/records.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { beginLetter } from '../kept/drafts.ts';
import { letterPageBodies } from '../pages/pages.ts';
import type { LetterAction } from '../rules/action-texts.ts';
import { openLetterCreator } from '../workspace.ts';
import { submitLetterIxoMessage } from './conversation.ts';
import './letter-actions.ts';

/** What the server's assistant asks for, whatever was said. */
let letterAction: LetterAction | undefined;
let drafts: { action: string; prompt: string; context: string }[] = [];

beforeEach(() => {
  document.body.innerHTML = mainPage();
  drafts = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (address, options) => {
    const request = JSON.parse(String(options?.body ?? '{}'));
    if (String(address).endsWith('/api/ixo/command')) {
      const isReport = /^(?:The draft is on|I couldn't)/.test(request.message);
      return Response.json({ reply: 'So be it.', letterAction: isReport ? undefined : letterAction });
    }
    if (!String(address).endsWith('/api/zunt/draft')) return Response.json({});
    drafts.push(request);
    return Response.json({ paragraphs: [...request.context.split('\n\n'), 'And more.'] });
  });
  Object.assign(state, { mailboxes: [{ id: 'a', domain: 'a.example' } as Mailbox], profile: 'a', letterReservedPages: 1 });
  openLetterCreator();
});

const letter = (): string => letterPageBodies()[0]!.innerHTML;
const HANDWRITTEN = '<p><b>Dear Ms Keller,</b></p><p><br></p><ul><li>the lease</li></ul>';

test('he greets whoever begins with a letterhead', () => {
  beginLetter('corporate');
  expect(document.querySelector('#letterIxoLog')!.textContent).toContain('What type of letter do you need today?');
});

test('a written letter changes at an order alone, and then keeps all else', async () => {
  letterPageBodies()[0]!.innerHTML = HANDWRITTEN;
  const says = async (instructions: string): Promise<void> => {
    letterAction = { tool: 'draft_content', instructions };
    await submitLetterIxoMessage(instructions);
  };
  for (const words of ['help', 'where are my contacts', "don't make it shorter"]) await says(words);
  expect([letter(), drafts]).toEqual([HANDWRITTEN, []]);
  // A yes to his question does it; one that is about something else does not.
  await says('No, the rent is 900');
  letterAction = { tool: 'draft_content', instructions: 'Give notice' };
  await submitLetterIxoMessage('yes');
  expect(drafts).toEqual([]);

  await says('add that the lift is ready');
  expect(drafts).toMatchObject([{ action: 'improve', context: 'Dear Ms Keller,\n\nthe lease' }]);
  expect(letter()).toBe(`${HANDWRITTEN}<p>And more.</p>`);
  await says('make it more formal');
  expect(drafts[1]).toMatchObject({ action: 'formalize' });
});

test('whatever the answer wants, nobody signs without having said so', async () => {
  letterPageBodies()[0]!.innerHTML = HANDWRITTEN;
  letterAction = { tool: 'request_countersignature', recipientName: 'Marta Keller' };
  await submitLetterIxoMessage('I will ask Marta Keller to sign it');
  expect(document.querySelector('#letterIxoLog')!.lastElementChild!.textContent).toBe(
    'Shall I ask Marta Keller to countersign the letter now?',
  );
  letterAction = { tool: 'finalize' };
  await submitLetterIxoMessage('yes');
  expect(document.querySelector('#letterIxoLog')!.lastElementChild!.textContent).toBe('Shall I sign, stamp and certify the letter now?');
});
