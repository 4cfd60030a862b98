// For tests of the composer: the page's markup and a server that answers as it is told.
import { vi } from 'vitest';
import { wireAll } from '#page/add-to-page.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { state } from '#page/state.fixture.ts';
import { showMessage, shownMessage } from './message.ts';
import type { ComposePayload } from './rules/records.ts';
import './install.ts';

interface Request {
  method: string;
  path: string;
  query: Record<string, string>;
  body: Partial<ComposePayload & { draftId: string; requestId: string }>;
}
type Reply = { status?: number; body?: object } | undefined;

/** Everything that was asked. What `reply` does not answer succeeds. */
export const server = {
  asked: [] as Request[],
  reply: undefined as ((request: Request) => Reply | Promise<Reply>) | undefined,
  /** The messages that were kept as drafts and those that were sent, in the order of their requests. */
  drafts: () =>
    server.asked.flatMap(({ path, method, body }, at) => {
      if (path !== '/api/mail/draft' || method !== 'POST') return [];
      // Its words went ahead of its files.
      if (body.attachments?.some(({ contentBase64 }) => contentBase64.startsWith('~?'))) return [];
      // A large one came in a piece before.
      return 'pieces' in body ? server.asked.slice(0, at).findLast((one) => one.path.startsWith('/api/mail/send/pieces/'))!.body : body;
    }),
  sent: () => server.asked.filter(({ path }) => path.startsWith('/api/mail/send/pieces/')).map(({ body }) => body),
};

const text = (body: unknown): Promise<string> => new Response(body as BodyInit | null).text();

const lost = (signal?: AbortSignal | null) => new Promise<never>((_, fail) => signal?.aborted && fail(signal.reason));

async function answer(input: RequestInfo | URL, { method = 'GET', body, signal }: RequestInit = {}): Promise<Response> {
  const { pathname: path, searchParams } = new URL(String(input), location.href);
  const request = { method, path, query: Object.fromEntries(searchParams), body: JSON.parse((body && (await text(body))) || '{}') };
  server.asked.push(request);
  const reply = await Promise.race([server.reply?.(request), lost(signal)]);
  const usual =
    path === '/api/mail/send/pieces' ? { id: 'u1', piece: 10_000_000 } : path === '/api/mail/send' ? { sent: 1 } : { draft: { id: 'd1' } };
  return Response.json(reply?.body ?? (method === 'GET' ? {} : usual), { status: reply?.status ?? 200 });
}

/** A page whose person has the mailboxes A and B. The composer is loaded once, so its markup stays and is emptied. */
export async function openPage(): Promise<typeof import('./compose.ts')> {
  vi.spyOn(window, 'fetch').mockImplementation(answer);
  Object.assign(server, { asked: [], reply: undefined });
  if (!document.querySelector('#composeDialog')) {
    document.body.innerHTML = mainPage();
    wireAll((failure) => {
      throw failure;
    });
  }
  const compose = await import('./compose.ts');
  if (shownMessage()) $('#composeDialog').close();
  showMessage(undefined);
  const mailbox = (id: string) => ({ id, mailbox: `${id.toLowerCase()}@zunt.example`, displayName: id, domain: 'zunt.example' });
  Object.assign(state, { mailboxes: ['A', 'B'].map(mailbox), profile: 'A', homeProfile: 'A', identity: { id: 'me' }, selected: undefined });
  $('#toastRegion').replaceChildren();
  return compose;
}

export const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
export const picture = (name = 'light.png'): File =>
  new File([Uint8Array.from(atob(PIXEL), (letter) => letter.charCodeAt(0))], name, { type: 'image/png' });

/** Writes as a person does: the page hears of it. */
export function write(fields: { to?: string; subject?: string; text?: string }): void {
  const tell = (element: Element): boolean => element.dispatchEvent(new InputEvent('input', { bubbles: true }));
  if (fields.to !== undefined) {
    $('#composeTo').value = fields.to;
    tell($('#composeTo'));
  }
  if (fields.subject !== undefined) {
    $('#composeSubject').value = fields.subject;
    tell($('#composeSubject'));
  }
  if (fields.text === undefined) return;
  $('#composeBodyEditor').innerHTML = `<p>${fields.text}</p>`;
  tell($('#composeBodyEditor'));
}

export const notice = (): string => $('#composeNotice').textContent;
export const toasts = (): string[] => [...document.querySelectorAll('.toast')].map(({ textContent }) => textContent);
