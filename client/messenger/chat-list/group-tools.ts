// What can be done with the people who are ticked in New chat: a group, their cards for the chat beside, or a conference.
import { api } from '#page/api.ts';
import { busy } from '#page/busy.ts';
import { requestIds } from '#page/request-ids.ts';
import { retry } from '#page/retry.ts';
import { toast } from '#page/toast.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { messenger } from '../given.ts';
import { inviteMember } from '../invitations/invitations.ts';
import { groupConversationKey, isGroupKey } from '../rules/conversations.ts';
import { groupName } from '../rules/new-chat.ts';
import type { ChatEntry, ChatPost, GroupAnswer, MessageGroup } from '../rules/records.ts';
import { state } from '../state.ts';

const GROUPS = '/api/message-groups';
const ids = requestIds();
const ask = <Answer>(path: string, method: string, body: object): Promise<Answer> =>
  retry(() => api<Answer>(path, { method, body: JSON.stringify(body) }), { waits: [1000, 3000] });

const ticked = (): ChatEntry[] =>
  messenger.chatEntries().filter(({ kind, profileId }) => kind === 'member' && !!profileId && state.chatTicked.has(profileId));

/** The conversation beside New chat: the open one, else the one that was open last. */
const beside = (): ChatEntry | undefined =>
  messenger.chatEntries().find(({ key, kind }) => kind !== 'contact' && key === (state.chatEntry?.key ?? state.lastChat));

/** `close` ends New chat, and with it the choice of people. */
export function groupTools({ close }: { close(): void }): HTMLElement {
  const name = h('input', {
    class: 'input chat-pick-name',
    maxlength: 80,
    placeholder: 'Name & Invite Group',
    'aria-label': 'Name & Invite Group',
    autocomplete: 'off',
  });
  const day = h('input', { class: 'input', type: 'datetime-local', 'aria-label': 'Day and time' });
  const tool = (symbol: IconName, label: string, work: () => unknown, isMain = false): HTMLButtonElement =>
    h(
      'button',
      { class: `icon-button${isMain ? ' is-main' : ''}`, type: 'button', title: label, 'aria-label': label, onclick: () => void work() },
      icon(symbol),
    );

  let isAtWork = false;
  /** One piece of work at a time. What fails is told, and those whom it did not reach stay ticked. */
  async function ticking(work: () => Promise<void>): Promise<void> {
    if (isAtWork) return;
    isAtWork = true;
    tools.classList.add('is-busy');
    try {
      await busy(work);
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    isAtWork = false;
    tools.classList.remove('is-busy');
    showTicks();
  }

  function untick(): void {
    name.value = '';
    day.value = '';
    when.hidden = true;
    close();
  }
  /** Asked once more after a failure, it must not happen to the same person twice. */
  const done = ({ profileId }: ChatEntry): void => {
    state.chatTicked.delete(profileId!);
    const ticks = document.querySelectorAll<HTMLElement>(`.chat-row-tick[data-profile="${CSS.escape(profileId!)}"]`);
    for (const tick of ticks) tick.ariaPressed = 'false';
  };

  const makeGroup = (): Promise<void> =>
    ticking(async () => {
      const people = ticked();
      if (people.length === 0) return;
      const { profile } = state;
      const memberProfileIds = people.map(({ profileId }) => profileId!);
      const open = beside();
      const joins = !name.value.trim() && open && isGroupKey(open.key) ? open.key.slice(groupConversationKey('').length) : '';
      const wanted = joins ? { profile, memberProfileIds } : { profile, name: groupName(name.value, people), memberProfileIds };
      const { group } = joins
        ? await ask<GroupAnswer>(`${GROUPS}/${encodeURIComponent(joins)}/members`, 'PUT', wanted)
        : await ask<GroupAnswer>(GROUPS, 'POST', { ...wanted, requestId: ids.of(wanted) });
      ids.taken(wanted);
      if (state.profile !== profile) return;
      state.messageGroups = [...state.messageGroups.filter(({ id }) => id !== group.id), group];
      untick();
      await messenger.selectChat(entryOf(group));
    });

  const sendNames = (): Promise<void> =>
    ticking(async () => {
      const target = beside();
      const people = ticked().filter(({ key }) => key !== target?.key);
      if (!target || people.length === 0) return;
      const { profile } = state;
      for (const person of people) {
        const post: ChatPost = { profile, target: target.key, member: person.profileId };
        await ask('/api/messages', 'POST', { ...post, clientMessageId: ids.of(post) });
        ids.taken(post);
        done(person);
      }
      if (state.profile !== profile) return;
      untick();
      if (state.chatEntry?.key === target.key) await messenger.loadTeamMessages();
      else await messenger.selectChat(target);
    });

  const invite = (): Promise<void> =>
    ticking(async () => {
      const people = ticked();
      if (people.length === 0) return;
      if (!day.value || Number.isNaN(Date.parse(day.value))) {
        day.focus();
        return;
      }
      const { profile } = state;
      const [at, title] = [day.value, name.value.trim() || 'Video conference'];
      for (const person of people) {
        await inviteMember(person, at, title);
        done(person);
      }
      if (state.profile !== profile) return;
      untick();
      toast(people.length === 1 ? 'Invitation sent' : `${people.length} invitations sent`);
      if (people.some(({ key }) => key === state.chatEntry?.key)) await messenger.loadTeamMessages();
      else void messenger.loadMessageLatest();
    });

  const card = tool('i-contact', 'Forward card', sendNames);
  const conference = tool('i-calendar-plus', 'Conference invite', () => {
    when.hidden = !when.hidden;
    conference.ariaExpanded = String(!when.hidden);
    if (!when.hidden) day.focus();
  });
  const actions = h('span', { class: 'chat-pick-do', hidden: true }, card, conference, tool('i-check', 'Make group', makeGroup, true));
  const when = h('span', { class: 'chat-pick-when', hidden: true }, day, tool('i-send', 'Send the invitation', invite, true));
  const tools = h('div', { id: 'chatPick', class: 'chat-pick' }, name, actions, when);
  name.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing || state.chatTicked.size === 0) return;
    event.preventDefault();
    void makeGroup();
  });

  function showTicks(): void {
    const isAnybody = state.chatTicked.size > 0;
    actions.hidden = !isAnybody;
    if (!isAnybody) when.hidden = true;
    card.hidden = !beside();
  }
  document.addEventListener('zunt-chat-pick', showTicks);
  return tools;
}

const entryOf = ({ id, name, memberProfileIds }: MessageGroup): ChatEntry => ({
  key: groupConversationKey(id),
  kind: 'group',
  name,
  nickname: '',
  detail: `${memberProfileIds.length} members`,
});
