// New messages reach the devices of those they are for, also while none of their pages is open.

import type { Platform } from '../base/platform.ts';
import { alertMailboxes } from '../message-alerts/devices.ts';
import { type Conversation, hasBlocked } from './conversations.ts';

const SHOWN = 140;

export function tellDevices(platform: Platform, { id, mailbox, others }: Conversation, title: string, words: string): void {
  const text = words.trim().replace(/\s+/g, ' ');
  const body = text.length > SHOWN ? `${text.slice(0, SHOWN - 1)}…` : text || 'New message';
  for (const other of others) {
    if (hasBlocked(platform, other, mailbox)) continue;
    const url = `/?${new URLSearchParams({ view: 'messages', profile: other })}`;
    alertMailboxes(platform, [other], { title, body, url, tag: id });
  }
}
