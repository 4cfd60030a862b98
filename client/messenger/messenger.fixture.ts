// For tests of what is read and sent: the chat window's markup, a server that answers as it is told, and a view that only remembers
// what it was asked to draw.
import { vi } from 'vitest';
import { mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.fixture.ts';
import type { ChatMessage, DirectoryUser, MessagesView } from './services.ts';

const asWords = (messages: readonly ChatMessage[]): string => messages.map(({ body }) => body).join(', ');

/** What was drawn, each conversation as its words. */
export const drawings: string[] = [];
export const view: MessagesView = {
  renderConversation: (messages) => void drawings.push(asWords(messages)),
  showStatus: vi.fn(),
  renderChatList: vi.fn(),
  listedChats: () => [],
  askWhichOne: vi.fn(),
  showActions: vi.fn(),
  showDraft: vi.fn(),
  composerState: vi.fn(),
  replaceMessage: (id, message) => void drawings.push(`${id}: ${message ? message.body : 'gone'}`),
  shownWith: (message) => [message],
  lastWords: () => ({ own: [], others: [] }),
  upload: async (items) => items.map(({ name }) => ({ media: `media of ${name}`, name })),
};

export interface Asked {
  method: string;
  path: string;
  query: Record<string, string>;
  body: Record<string, unknown>;
}
type Answer = object | Error | { status: number; error: string };
export const server = { asked: [] as Asked[], answer: (_: Asked): Answer | Promise<Answer> => ({}) };

export { message } from './rules/message.fixture.ts';
export const member = (id: string): DirectoryUser => ({ id, name: id, address: `${id}@zunt.example` });

export const messageTone = vi.fn();

/** Anna's chat window. */
export function showChats(): void {
  document.body.innerHTML = mainPage();
  document.querySelector('#messagesView')!.removeAttribute('hidden');
  sessionStorage.clear();
  localStorage.clear();
  drawings.length = 0;
  Object.assign(server, { asked: [], answer: () => ({}) });
  messageTone.mockClear();
  services.loadCallTones = async () => ({ messageTone }) as never;
  Object.assign(state, {
    identity: { id: 'anna', name: 'Anna', emails: [] },
    profile: 'anna',
    messageDirectory: [member('jonas'), member('marta')],
    messageGroups: [],
    contacts: [],
    contactFaces: {},
    messageTarget: '',
    chatEntry: undefined,
    messageDraft: undefined,
    messageAttachments: [],
    forwarding: undefined,
    chosenMessage: undefined,
  });
  vi.spyOn(window, 'fetch').mockImplementation(async (input, options = {}) => {
    const { pathname, searchParams } = new URL(String(input), location.href);
    const body = options.body ? JSON.parse(String(options.body)) : {};
    const asked = { method: options.method ?? 'GET', path: pathname, query: Object.fromEntries(searchParams), body };
    server.asked.push(asked);
    const answer = await server.answer(asked);
    if (answer instanceof Error) throw answer;
    return Response.json(answer, { status: 'error' in answer && 'status' in answer ? Number(answer.status) : 200 });
  });
}

export const notices = (): string[] => [...document.querySelectorAll('.toast')].map((notice) => notice.textContent);
/** Bodies of what was posted to conversations, as `target: words`. */
export const posted = (): string[] =>
  server.asked
    .filter(({ method, path }) => method === 'POST' && path === '/api/messages')
    .map(({ body }) => `${body.target}: ${body.body}`);
