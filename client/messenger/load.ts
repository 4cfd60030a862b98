import { onFirstUse } from '#page/on-first-use.ts';

/** Reading and writing chats: loaded when somebody first does. */
export const chat = onFirstUse(() => import('./chat.ts'));
