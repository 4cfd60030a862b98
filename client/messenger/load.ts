import { onFirstUse } from '#page/waiting/on-first-use.ts';

/** Reading and writing chats: loaded when somebody first does. */
export const chat = onFirstUse(() => import('./chat.ts'));

/** Recording voice messages. */
export const voiceNotes = onFirstUse(() => import('./writing/voice-note.ts'));

/** Hearing that somebody calls: loaded once the page has started. */
export const incomingCalls = onFirstUse(() => import('./office-calls/incoming-call.ts'));

/** One's own picture: loaded when somebody wants to change it. */
export const facePanel = onFirstUse(() => import('./faces/face-panel.ts'));
export const pictureTool = onFirstUse(() => import('./faces/picture-tool.ts'));

/** What the opened sticker sheet needs. */
export const stickerSheet = onFirstUse(() => import('./stickers/sheet.ts'));
