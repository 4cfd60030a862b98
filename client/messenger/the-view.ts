// The way to the messenger's drawing half. It is loaded when there is something to draw, and installed once.
import { onFirstUse } from '#page/on-first-use.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import type { MessagesView, MessengerServices } from './services.ts';

/** Brings the view's modules here without installing it. */
export const loadView = onFirstUse(() => import('./view/install.ts'));
let given: MessengerServices | undefined;
let installing: Promise<MessagesView> | undefined;
let view: MessagesView | undefined;

export function giveToView(services: MessengerServices): void {
  given = services;
}

/** The installed view. When it cannot be had, the next call tries again. */
export function messagesWindow(): Promise<MessagesView> {
  installing ??= loadView()
    .then(({ installMessagesWindow }) => {
      const installed = installMessagesWindow(given!);
      view = installed;
      return installed;
    })
    .catch((failure: unknown) => {
      installing = undefined;
      throw failure;
    });
  return installing;
}

/** The view, unless nothing was drawn yet. */
export const drawnView = (): MessagesView | undefined => view;

/** Draws the chat list; only the chat window has one. */
export function renderChatContacts(): void {
  if (!CHAT_WINDOW) return;
  if (view) view.renderChatList();
  else
    void messagesWindow().then(
      ({ renderChatList }) => renderChatList(),
      () => {},
    );
}
