import { CHAT_WINDOW } from '#page/page-flags.ts';

const PHONE = matchMedia('(max-width: 719px)');

/** The chat window shows the chats or one conversation, not both. */
export const phone = (): boolean => CHAT_WINDOW && PHONE.matches;

/** A finger writes here: the keyboard covers half of the screen. */
export const touches = (): boolean => PHONE.matches || matchMedia('(pointer: coarse)').matches;

export const onPhoneChange = (changed: () => void): void => PHONE.addEventListener('change', changed);
