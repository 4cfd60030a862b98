import { isNews } from '../rules/desk-messages.ts';
import type { ChatLatest } from '../rules/records.ts';
import { tellCockpit } from './tell.ts';

let marks = '';

/** The desk may be asleep when a message comes. */
export function wakeDesk(latest: ChatLatest): void {
  const now = Object.entries(latest)
    .map(([key, { sentAt }]) => `${key} ${sentAt}`)
    .sort()
    .join();
  if (isNews(marks, now)) tellCockpit('wake');
  marks = now;
}
