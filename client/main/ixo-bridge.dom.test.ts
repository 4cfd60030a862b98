import { beforeEach, expect, test, vi } from 'vitest';
import type { ComposerServices } from '#composer/services.ts';
import type { Messenger } from '#messenger/services.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import './ixo-bridge.ts';

const mail = { subject: 'Lease', bodyHtml: '<p>Hi</p>' };
const applied = vi.fn(async () => true);
let chat = '';
let isOpen = false;
const notice = (): string => $('#toastRegion').textContent!;

beforeEach(() => {
  document.body.innerHTML = mainPage();
  Object.assign(services, {
    composer: {
      isOpen: () => isOpen,
      writtenText: () => ({ subject: mail.subject, text: '' }),
      draft: () => mail,
      applyProposal: applied,
    } satisfies Partial<ComposerServices>,
    messenger: {
      writtenText: () => chat,
      writeText(text) {
        chat = text;
      },
    } satisfies Partial<Messenger>,
  });
  Object.assign(state, { view: 'messages', messageTarget: 'direct:m1', ixoLastActiveSurface: 'team-message' });
  [chat, isOpen] = ['hello', false];
});

test('he is told what the person wrote in last', () => {
  const context = () => window.__ixoPageContext!();
  expect(context()).toEqual({ mode: 'team-message', context: { body: 'hello' } });
  isOpen = true;
  expect(context()?.mode).toBe('team-message');
  state.ixoLastActiveSurface = 'compose';
  expect(context()).toEqual({ mode: 'compose', context: mail });
  mail.subject = ' ';
  expect(context()).toBeNull();
  [isOpen, state.view] = [false, 'mail'];
  expect(context()).toBeNull();
});

test('a proposal fits the words and the chat that it was made for, once', () => {
  const propose = (body: string): void => void window.__ixoHandlePageAction!({ tool: 'apply_team_message_content', body });
  window.__ixoPageContext!();
  propose('Hello!');
  expect([chat, notice()]).toEqual(['Hello!', expect.stringContaining('IXO updated your message')]);
  propose('Again');
  window.__ixoPageContext!();
  chat += ' and more';
  propose('Too late');
  window.__ixoPageContext!();
  state.messageTarget = 'direct:m2';
  propose('For somebody else');
  expect([chat, notice()]).toEqual(['Hello! and more', expect.stringContaining("couldn't be applied")]);
  window.__ixoHandlePageAction!({ tool: 'apply_compose_content', bodyHtml: '' });
  expect(applied).not.toHaveBeenCalled();
});
