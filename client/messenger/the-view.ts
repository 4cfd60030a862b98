// The way to the messenger's drawing half. It is loaded when there is something to draw, and installed once.
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import type { MessagesView, MessengerServices } from './services.ts';

/** Brings the view's modules here without installing it. */
export const loadView = onFirstUse(() => import('./view.ts'));

let give = (_: MessengerServices): void => {};
/** What the view needs comes with the rest of the data half, which may still be loading when there is something to draw. */
const given = new Promise<MessengerServices>((resolve) => {
  give = resolve;
});
export const giveToView = (services: MessengerServices): void => give(services);

let installing: Promise<MessagesView> | undefined;
let view: MessagesView | undefined;

/** The installed view. When it cannot be had, the next call tries again. */
export function messagesWindow(): Promise<MessagesView> {
  installing ??= Promise.all([loadView(), given])
    .then(([{ installMessagesWindow }, services]) => {
      const installed = installMessagesWindow(services);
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
