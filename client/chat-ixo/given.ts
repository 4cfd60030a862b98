import type { ChatIxoServices } from './services.ts';

/** The messenger that the assistant works in. There from the installation on. */
export let chat: ChatIxoServices;

export function take(given: ChatIxoServices): void {
  chat = given;
}

/** The open conversation, as the messenger names it to the server; empty while there is none. */
export const conversation = (): string => chat.state.messageTarget || chat.state.chatEntry?.key || '';
