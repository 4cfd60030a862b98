import { expect, test, vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { openSignatureComposer } from './own-signature.ts';

test('what another window saved of a signature stays when this one saves something else of it', async () => {
  document.body.innerHTML = mainPage();
  const signature = { scaleVersion: 6, name: 'Anna Berg', occupation: 'Architect', phone: '1', websiteLines: [] };
  const mailbox = { id: 'A', mailbox: 'a@zunt.example', displayName: 'Anna Berg', domain: 'zunt.example' };
  Object.assign(state, { mailboxes: [{ ...mailbox, signature }], profile: 'A', identity: { id: 'me' } });
  const sent: object[] = [];
  vi.spyOn(window, 'fetch').mockImplementation(async (_, { body } = {}) => {
    sent.push(JSON.parse(String(body)));
    return Response.json({ signature: sent.at(-1) });
  });
  const field = (name: string) => $('#signatureDialog').querySelector<HTMLInputElement>(`.signature-row-${name}`)!;
  const write = (name: string, value: string): void => {
    field(name).value = value;
    field(name).dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  const save = async (): Promise<void> => {
    const before = sent.length;
    $('#signatureDialog').querySelector<HTMLElement>('.signature-save')!.click();
    await vi.waitFor(() => expect(sent).toHaveLength(before + 1));
  };

  openSignatureComposer();
  Object.assign(state, { mailboxes: [{ ...mailbox, signature: { ...signature, occupation: 'Head architect', phone: '2' } }] });
  write('website', 'berg.example');
  await save();
  expect(sent.at(-1)).toMatchObject({ occupation: 'Head architect', phone: '2', websiteLines: ['berg.example', ''] });
  await vi.waitFor(() => expect(field('phone').value).toBe('2'));
  write('phone', '1');
  await save();
  expect(sent.at(-1)).toMatchObject({ phone: '1', websiteLines: ['berg.example', ''] });
});
