// What a press on a row's actions does: pin, archive, delete, block.
import { toast } from '#page/drawing/toast.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { latestShown } from '../conversation/conversation.ts';
import { $ } from '../dom.ts';
import { messenger } from '../given.ts';
import type { ChatEntry, ListsAnswer, PinsAnswer } from '../rules/records.ts';
import { nextPins, type Offer, withKey } from '../rules/row-actions.ts';
import { state } from '../state.ts';
import { type Arranged, arrange } from './arranged.ts';

/** The chats that there are. Somebody who is pinned may stand in an address book that is still on its way, or can't be had. */
async function knownChats(pins: readonly string[]): Promise<Set<string>> {
  const entries = (): Set<string> => new Set(messenger.chatEntries().map(({ key }) => key));
  const there = entries();
  if (pins.every((pin) => there.has(pin))) return there;
  try {
    await services.contacts?.loadContacts({ propagate: true });
    return entries();
  } catch {
    return new Set([...there, ...pins]);
  }
}

/** Does what was offered; shows its own failure. */
export async function act({ key }: ChatEntry, { action, isOn }: Pick<Offer, 'action' | 'isOn'>): Promise<void> {
  const { profile, messageLatest } = state;
  // What came since and was never shown here stays.
  const inChat = state.chatEntry?.key === key ? latestShown() : '';
  const upTo = [messageLatest[key]?.sentAt ?? '', inChat].sort().at(-1);
  const send = <Answer>(path: string, method: string, body: object): Promise<Answer> =>
    sendUntilHeard(() =>
      messenger.api<Answer>(`/api/messages/${path}`, { method, body: JSON.stringify({ profile, ...body }), signal: soonHeard() }),
    );
  const changes: Record<Offer['action'], (now: Arranged) => Promise<Partial<Arranged>>> = {
    async pin(now) {
      const known = await knownChats(now.pins);
      const next = nextPins(now.pins, key, !isOn, known);
      if (!next) throw new Error('Up to 5 chats are pinned - unpin one first');
      const { pins = next } = await send<Partial<PinsAnswer>>('pins', 'PUT', { pins: next });
      toast(isOn ? 'Unpinned' : 'Pinned to the top');
      return { pins };
    },
    async archive(now) {
      const next = withKey(now.archived, key, !isOn);
      const { archived = next } = await send<Partial<ListsAnswer>>('archived', 'PUT', { archived: next });
      return { archived };
    },
    async delete() {
      await send('conversation', 'POST', { target: key, action: 'delete', upTo });
      if (state.profile === profile && state.chatEntry?.key === key) {
        // Whoever writes there already begins anew.
        if (document.activeElement === $('#teamMessageBody')) void messenger.loadTeamMessages();
        else messenger.closeChat();
      }
      await messenger.loadMessageLatest();
      return {};
    },
    async block() {
      const { blocked } = await send<Partial<ListsAnswer>>('conversation', 'POST', { target: key, action: isOn ? 'unblock' : 'block' });
      return blocked ? { blocked } : {};
    },
  };
  const isThere = stillThere();
  try {
    // Whoever closes the window meanwhile counts on it.
    await busyToTheEnd(() => arrange(changes[action]));
    // The row was drawn anew, or has gone.
    if (isThere() && document.activeElement === document.body)
      (document.querySelector<HTMLElement>(`[data-chat-key="${CSS.escape(key)}"]`) ?? $('#chatContactList').querySelector('button'))?.focus(
        {
          preventScroll: true,
        },
      );
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
