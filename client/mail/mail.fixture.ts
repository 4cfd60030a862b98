// For tests of the mail view: the page's markup and a server that answers as it is told.
import { vi } from 'vitest';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import type { Mailbox, MailListAnswer, MailSummary } from './rules/records.ts';
import './install.ts';

export const mail = (id: string, more: Partial<MailSummary> = {}): MailSummary => ({
  id,
  subject: `Subject ${id}`,
  preview: 'How it begins',
  from: { name: `Sender ${id}`, address: `${id}@x.example` },
  to: [],
  cc: [],
  bcc: [],
  receivedAt: '2026-05-04T10:00:00Z',
  sentAt: '',
  isRead: true,
  hasAttachments: false,
  importance: 'normal',
  ...more,
});
const mailbox = (id: string): Mailbox => ({ id, mailbox: `${id}@zunt.example`, displayName: id, domain: 'zunt.example' });

type Reply = { status?: number; body?: unknown } | Error;
interface Request {
  path: string;
  query: Record<string, string>;
  body: Record<string, unknown> | undefined;
}

/** Everything that was asked. Lists answer from `lists`, moves succeed, and `reply` may say otherwise. */
export const server = {
  asked: [] as Request[],
  /** By mailbox and folder: `A inbox`. */
  lists: {} as Record<string, MailListAnswer | undefined>,
  reply: undefined as ((request: Request) => Reply | undefined | Promise<Reply | undefined>) | undefined,
  paths: (start = '') => server.asked.map(({ path }) => path).filter((path) => path.startsWith(start)),
  moves: () =>
    server.asked.flatMap(({ path, body }) =>
      path.endsWith('/move') ? [`${path.split('/')[3]} ${body?.profile} ${body?.destination}`] : [],
    ),
};

async function answer(input: RequestInfo | URL, options?: RequestInit): Promise<Response> {
  const { pathname, searchParams } = new URL(String(input), location.href);
  const request = {
    path: pathname,
    query: Object.fromEntries(searchParams),
    body: options?.body ? (JSON.parse(String(options.body)) as Record<string, unknown>) : undefined,
  };
  server.asked.push(request);
  options?.signal?.throwIfAborted();
  const reply = await server.reply?.(request);
  if (reply instanceof Error) throw reply;
  const { profile, folder } = request.query;
  const body = reply?.body ?? (pathname === '/api/mail' ? (server.lists[`${profile} ${folder}`] ?? { messages: [] }) : {});
  return Response.json(body, { status: reply?.status ?? 200 });
}

export const openMessage = vi.fn(async (id: string, _options?: { peek?: boolean }) => {
  state.selected = state.messages.find((message) => message.id === id);
  services.mail!.renderMessages();
});

services.shell = {
  showView() {},
  searchedWords: () => $('#globalSearch').value,
  openCardWindow: async () => {},
  openExchangeTool() {},
  endSearch: async () => {},
  closeMobileNav() {},
  hasStarted: () => true,
  initMailboxes: async () => {},
  showLogin() {},
};

/** A fresh mail view of these mailboxes. The reader only remembers what it was asked to open. */
export function showMail(...mailboxes: string[]): void {
  document.body.innerHTML = mainPage();
  Object.assign(server, { asked: [], lists: {}, reply: undefined });
  vi.spyOn(window, 'fetch').mockImplementation(answer);
  openMessage.mockClear();
  services.mail!.openMessage = openMessage;
  const [first = ''] = mailboxes;
  Object.assign(state, {
    mailboxes: mailboxes.map(mailbox),
    profile: first,
    homeProfile: first,
    allMailboxes: true,
    folder: 'inbox',
    messages: [],
    selected: undefined,
    selectedIds: new Set(),
  });
}

export const cards = (): HTMLElement[] => [...document.querySelectorAll<HTMLElement>('.message-card')];
export const shownIds = (): string[] => cards().map((card) => card.dataset.messageId!);
export const notices = (): string[] => [...document.querySelectorAll('.toast')].map((notice) => notice.textContent);
