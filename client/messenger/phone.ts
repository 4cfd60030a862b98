import { CHAT_WINDOW } from '#page/page-flags.ts';

const PHONE = matchMedia('(max-width: 719px)');

/** The chat window shows the chats or one conversation, not both. */
export const phone = (): boolean => CHAT_WINDOW && PHONE.matches;

const SMALL = 600;

/** Small enough for one hand: what a row offers is reached by sliding it. */
export const isHandset = (): boolean => Math.min(screen.width, screen.height) < SMALL && matchMedia('(pointer: coarse)').matches;

/** Words are typed on the screen: the keyboard covers half of it, and its Enter makes a line. */
export const writesByTouch = (): boolean => matchMedia('(pointer: coarse)').matches;

export const onPhoneChange = (changed: () => void): void => PHONE.addEventListener('change', changed);
