import { OUTBOX_KEYS } from '#calls/rules/outbox-keys.ts';

/** Are there texts in this tab that the server has not taken yet? */
export function hasWaitingTexts(): boolean {
  try {
    return Object.keys(sessionStorage).some((key) => key.startsWith(OUTBOX_KEYS));
  } catch {
    return false;
  }
}
