import { beforeEach, expect, test, vi } from 'vitest';
import type { StoredContact } from '#contacts/rules/contact.ts';
import type { Mailbox } from '#mail/rules/records.ts';
import { mainPage } from '#page/main-page.fixture.ts';
import type { ZuntDraftRequest } from '#page/rules/zunt-draft.ts';
import { state } from '#page/state.fixture.ts';
import { openFloatingWindow, topFloatingDialog } from '#windows/floating/window-stack.ts';
import { ensureLetterPageBody, letterPageBodies } from '../pages/pages.ts';
import { state as letterState } from '../state.ts';
import { openLetterCreator } from '../workspace.ts';
import { rememberLetterSelection } from '../writing/selection.ts';
import { draftLetterWithZunt, undoLetterAi } from './drafting.ts';

let asked: ZuntDraftRequest[] = [];
let answer = (paragraphs: string[]): string[] => paragraphs.map((words) => words.toUpperCase());
/** What happens to the letter while the service writes. */
let meanwhile = (): void => {};

beforeEach(() => {
  document.body.innerHTML = mainPage();
  asked = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (_, options) => {
    const request = JSON.parse(String(options?.body)) as ZuntDraftRequest;
    asked.push(request);
    meanwhile();
    return Response.json({ paragraphs: answer(request.context.split('\n\n')) });
  });
  Object.assign(state, { mailboxes: [{ id: 'a', domain: 'a.example' } as Mailbox], profile: 'a', letterReservedPages: 1 });
  openLetterCreator();
});

const letter = (): string =>
  letterPageBodies()
    .map((body) => body.innerHTML)
    .join('|');

test('lines, lists, looks, the date and the address stay where a letter is reworded', async () => {
  const head =
    '<p data-letter-recipient-block="1">Marta Keller</p><p data-letter-auto-metadata="1" data-letter-date-line="1">24 December 2026</p>';
  const body = (milk: string, dear: string, plan: string): string =>
    `<p style="text-align: center"><b>${dear}</b></p><p><br></p><ul><li>${milk}</li><li>${milk}</li></ul><p><span class="letter-anchor" data-for="p1"></span>${plan}</p>`;
  const before = head + body('milk', 'dear', 'the plan<br>of the house');
  letterPageBodies()[0]!.innerHTML = before;
  meanwhile = () => letterPageBodies()[0]!.insertAdjacentHTML('beforeend', '<p>typed since</p>');
  const milk = letterPageBodies()[0]!.querySelector('li')!.firstChild;
  letterPageBodies()[0]!.focus();
  getSelection()!.collapse(milk, 4);
  rememberLetterSelection();
  await draftLetterWithZunt('improve', 'Better');
  expect(asked[0]!.context).toBe('dear\n\nmilk\n\nmilk\n\nthe plan\nof the house');
  expect(letter()).toBe(`${head}${body('MILK', 'DEAR', 'THE PLAN<br>OF THE HOUSE')}<p>typed since</p>`);
  expect(state.letterRecipientAddressNodes.map(({ textContent }) => textContent)).toEqual(['Marta Keller']);
  (document.activeElement as HTMLElement).blur();
  undoLetterAi();
  expect(letter()).toBe(`${before}<p>typed since</p>`);
  expect([document.activeElement, getSelection()!.anchorNode]).toEqual([letterPageBodies()[0], milk]);

  // Also a new letter keeps them, in their order.
  meanwhile = () => {};
  answer = () => ['Dear Marta,', 'New.'];
  await draftLetterWithZunt('draft', 'Write');
  expect(letter()).toBe(`${head}<p>Dear Marta,</p><p>New.</p>`);
  undoLetterAi();

  // Two paragraphs became one.
  answer = () => ['One.\nTwo.'];
  await draftLetterWithZunt('shorten', 'Shorter');
  expect(letter()).toBe(`${head}<p>One.<br>Two.</p>`);
});

test('a paragraph that goes on overleaf is one paragraph to whoever rewords it', async () => {
  letterPageBodies()[0]!.innerHTML = '<p>First.</p><p data-letter-continues="1">Half a sen</p>';
  ensureLetterPageBody(1).innerHTML = '<p data-letter-continued="1">tence.</p><p>Last.</p>';
  answer = (paragraphs) => paragraphs;
  await draftLetterWithZunt('formalize', 'Formal');
  expect(asked[0]!.context).toBe('First.\n\nHalf a sentence.\n\nLast.');
});

test('who writes on while he rewords the letter goes on at the same place, and loses no word', async () => {
  const [body] = letterPageBodies();
  const type = (words: string): void => {
    document.execCommand('insertText', false, words);
  };
  body!.innerHTML = '<p>First.</p><p>Last.</p>';
  body!.focus();
  getSelection()!.selectAllChildren(body!.lastElementChild!);
  getSelection()!.collapseToEnd();
  answer = (paragraphs) => paragraphs.map((words) => words.toUpperCase());
  meanwhile = () => type(' And so');
  await draftLetterWithZunt('improve', 'Better');
  type(' on.');
  expect(letter()).toBe('<p>FIRST.</p><p>Last. And so on.</p>');

  // One sentence more goes where it was meant to.
  answer = ([first, last]) => [first!, 'Added.', last!];
  meanwhile = () => type(' Typed.');
  await draftLetterWithZunt('improve', 'Add');
  type(' More.');
  expect(letter()).toBe('<p>FIRST.</p><p>Added.</p><p>Last. And so on. Typed. More.</p>');

  // A whole new letter comes only while nothing was written since.
  expect((await draftLetterWithZunt('draft', 'Write')).ok).toBe(false);
  expect(letter()).toContain('Typed. More. Typed.');
});

test('a new letter greets whom it goes to, and comes behind the window that somebody has gone on to', async () => {
  state.contacts = ['Marta', 'Katharina'].map((name) => ({ id: name, name, address: 'Ring 1' }) as unknown as StoredContact);
  letterState.letterSelectedRecipientId = 'Marta';
  answer = () => ['Dear Marta,'];
  meanwhile = () => {
    letterState.letterSelectedRecipientId = 'Katharina';
  };
  expect((await draftLetterWithZunt('draft', 'Write')).message).toContain('somebody else by now');
  expect(letter()).not.toContain('Dear Marta');

  letterState.letterSelectedRecipientId = 'Marta';
  // Whoever draws there has no field in use.
  const pad = document.querySelector<HTMLDialogElement>('#letterAssetDialog')!;
  meanwhile = () => openFloatingWindow(pad);
  expect((await draftLetterWithZunt('draft', 'Write')).ok).toBe(true);
  expect(letter()).toContain('Dear Marta');
  expect([document.activeElement, topFloatingDialog()]).toEqual([pad, pad]);

  // Nor has whoever reads in another panel.
  const panel = document.createElement('iframe');
  document.body.append(panel);
  meanwhile = () => panel.contentWindow!.focus();
  for (const body of letterPageBodies()) body.replaceChildren();
  expect((await draftLetterWithZunt('draft', 'Write')).ok).toBe(true);
  expect(document.activeElement).toBe(panel);
});
