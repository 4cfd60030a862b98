// What can be done with the people who are ticked in New chat: a group, their cards for the chat beside, or a conference.
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { newId } from '#page/rules/new-id.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { requestIds, sendOnce, sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { untouched } from '#windows/keyboard/still-there.ts';
import { messenger } from '../given.ts';
import { inviteMember, mayBeRead } from '../invitations/invitations.ts';
import { groupConversationKey, isGroupKey } from '../rules/conversations.ts';
import { LAST_TIME, meetingTime } from '../rules/invitations.ts';
import { groupName, shownName } from '../rules/new-chat.ts';
import type { ChatEntry, GroupAnswer, MessageGroup } from '../rules/records.ts';
import { state } from '../state.ts';

const GROUPS = '/api/message-groups';

/** What stood in New chat at a press. */
interface Pressed {
  choice: Set<string>;
  name: string;
  day: string;
  isUntouched(): boolean;
}

const ids = requestIds();
const ask = (path: string, method: string, body: object): Promise<GroupAnswer> =>
  api(path, { method, body: JSON.stringify(body), signal: soonHeard() });

const ticked = (): ChatEntry[] =>
  messenger.chatEntries().filter(({ kind, profileId }) => kind === 'member' && !!profileId && state.chatTicked.has(profileId));

/** The conversation beside New chat: the open one, else the one that was open last. */
const beside = (): ChatEntry | undefined =>
  messenger.chatEntries().find(({ key, kind }) => kind !== 'contact' && key === (state.chatEntry?.key ?? state.lastChat));

/** Nobody brings people or cards into a conversation that they don't see, unless they say so. */
const isMeant = ({ key }: ChatEntry, question: string): boolean => key === state.chatEntry?.key || confirm(question);

const namesOf = (people: readonly ChatEntry[]): string => people.map(shownName).join(', ');

/** `close` ends New chat, and with it the choice of people. */
export function groupTools({ close }: { close(): void }): { tools: HTMLElement; showTicks(): void } {
  const name = h('input', {
    class: 'input chat-pick-name',
    maxlength: 80,
    placeholder: 'Name & Invite Group',
    'aria-label': 'Name & Invite Group',
    autocomplete: 'off',
  });
  const day = h('input', { class: 'input', type: 'datetime-local', max: LAST_TIME, 'aria-label': 'Day and time' });
  const tool = (symbol: IconName, label: string, work: () => unknown, isMain = false): HTMLButtonElement =>
    h(
      'button',
      { class: `icon-button${isMain ? ' is-main' : ''}`, type: 'button', title: label, 'aria-label': label, onclick: () => void work() },
      icon(symbol),
    );

  let isAtWork = false;
  /** One piece of work at a time. What fails is told, and those whom it did not reach stay ticked. */
  async function ticking(work: (pressed: Pressed) => Promise<void>): Promise<void> {
    if (isAtWork) return;
    isAtWork = true;
    tools.classList.add('is-busy');
    const pressed = { choice: state.chatTicked, name: name.value, day: day.value, isUntouched: untouched() };
    try {
      await busyToTheEnd(() => work(pressed));
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    isAtWork = false;
    tools.classList.remove('is-busy');
    showTicks();
  }

  /** It has happened to them: asked once more after a failure, it must not happen twice. Whoever was ticked since stays so. */
  function untick(people: readonly ChatEntry[], { choice }: Pressed): void {
    for (const { profileId } of people) {
      if (!choice.delete(profileId!) || choice !== state.chatTicked) continue;
      const ticks = document.querySelectorAll<HTMLElement>(`.chat-row-tick[data-profile="${CSS.escape(profileId!)}"]`);
      for (const tick of ticks) tick.ariaPressed = 'false';
    }
  }

  /** All is done. Gives whether its person still waits for that: whoever writes or chooses by now goes on there, and is told. */
  function finish(people: readonly ChatEntry[], pressed: Pressed, news: string): boolean {
    untick(people, pressed);
    if (name.value === pressed.name) name.value = '';
    if (day.value === pressed.day) day.value = '';
    const isAwaited = pressed.isUntouched();
    if (isAwaited) close();
    else toast(news);
    return isAwaited;
  }

  async function showGroup({ group }: GroupAnswer, people: readonly ChatEntry[], pressed: Pressed, news: string): Promise<void> {
    state.messageGroups = [...state.messageGroups.filter(({ id }) => id !== group.id), group];
    const isAwaited = finish(people, pressed, news);
    // Nobody has written there, so nothing else brings it into the list.
    void messenger.loadMessageLatest();
    if (isAwaited) await messenger.selectChat(entryOf(group));
  }

  const makeGroup = (): Promise<void> =>
    ticking(async (pressed) => {
      const people = ticked();
      if (people.length === 0) return;
      const { profile } = state;
      const wanted = { profile, name: groupName(name.value, people), memberProfileIds: people.map(({ profileId }) => profileId!) };
      const made = await sendOnce(ids, wanted, (requestId) => ask(GROUPS, 'POST', { ...wanted, requestId }));
      if (state.profile === profile) await showGroup(made, people, pressed, `"${made.group.name}" is in your chats now`);
    });

  const joinGroup = (): Promise<void> =>
    ticking(async (pressed) => {
      const group = target;
      const people = ticked();
      if (!group || people.length === 0) return;
      if (!isMeant(group, `Add ${namesOf(people)} to "${shownName(group)}"? Its earlier messages can then be read too.`)) return;
      const { profile } = state;
      const id = group.key.slice(groupConversationKey('').length);
      const wanted = { profile, memberProfileIds: people.map(({ profileId }) => profileId!) };
      const joined = await sendUntilHeard(() => ask(`${GROUPS}/${encodeURIComponent(id)}/members`, 'PUT', wanted));
      if (state.profile === profile) await showGroup(joined, people, pressed, `Added to "${shownName(group)}": ${namesOf(people)}`);
    });

  const sendNames = (): Promise<void> =>
    ticking(async (pressed) => {
      const chat = target;
      const people = ticked().filter(({ key }) => key !== chat?.key);
      if (!chat || people.length === 0) return;
      if (!isMeant(chat, `Send the cards of ${namesOf(people)} to "${shownName(chat)}"?`)) return;
      const { profile, messageSealed: sealed } = state;
      for (const person of people) {
        await postChatMessage(api, { profile, target: chat.key, member: person.profileId, sealed });
        untick([person], pressed);
      }
      if (state.profile !== profile) return;
      const isAwaited = finish(people, pressed, `Sent to ${shownName(chat)}: ${namesOf(people)}`);
      if (state.chatEntry?.key === chat.key) await messenger.loadTeamMessages();
      else if (isAwaited) await messenger.selectChat(chat);
      else void messenger.loadMessageLatest();
    });

  /** Where some could not be invited: those of the next press meet with the others, if it is for the same meeting. */
  let begun: { at: string; title: string; room: string } | undefined;
  const invite = (): Promise<void> =>
    ticking(async (pressed) => {
      const people = ticked();
      if (people.length === 0) return;
      if (!day.value || Number.isNaN(Date.parse(day.value))) {
        day.focus();
        return;
      }
      if (meetingTime(day.value) !== day.value) {
        sayAtField(day, 'This time has passed');
        return;
      }
      if (!mayBeRead()) return;
      const { profile } = state;
      const [at, title] = [day.value, name.value.trim() || 'Video conference'];
      if (begun?.at !== at || begun.title !== title) begun = { at, title, room: newId().replaceAll('-', '') };
      const wanted = begun;
      for (const person of people) {
        await inviteMember(profile, person, wanted);
        untick([person], pressed);
      }
      begun = undefined;
      if (state.profile !== profile) return;
      const news = people.length === 1 ? 'Invitation sent' : `${people.length} invitations sent`;
      if (finish(people, pressed, news)) toast(news);
      if (people.some(({ key }) => key === state.chatEntry?.key)) await messenger.loadTeamMessages();
      else void messenger.loadMessageLatest();
    });

  /** Where cards and people go: what the row names, also when another chat opens before the press. */
  let target: ChatEntry | undefined;
  const where = h('span', { id: 'chatPickWhere', class: 'chat-pick-where' });
  const join = tool('i-user-plus', 'Add to the group', joinGroup);
  const toTarget = h(
    'span',
    { class: 'chat-pick-beside', role: 'group', 'aria-labelledby': where.id, hidden: true },
    where,
    join,
    tool('i-contact', 'Forward card', sendNames),
  );
  const conference = tool('i-calendar-plus', 'Conference invite', () => {
    when.hidden = !when.hidden;
    conference.ariaExpanded = String(!when.hidden);
    if (!when.hidden) day.focus();
  });
  const actions = h('span', { class: 'chat-pick-do', hidden: true }, conference, tool('i-check', 'Make group', makeGroup, true));
  const when = h('span', { class: 'chat-pick-when', hidden: true }, day, tool('i-send', 'Send the invitation', invite, true));
  const tools = h('div', { id: 'chatPick', class: 'chat-pick' }, name, actions, when, toTarget);
  name.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing || state.chatTicked.size === 0) return;
    event.preventDefault();
    void makeGroup();
  });

  function showTicks(): void {
    const isAnybody = state.chatTicked.size > 0;
    actions.hidden = !isAnybody;
    if (!isAnybody) {
      when.hidden = true;
      begun = undefined;
    }
    target = isAnybody ? beside() : undefined;
    toTarget.hidden = !target;
    join.hidden = !target || !isGroupKey(target.key);
    where.textContent = target ? `To ${shownName(target)}` : '';
  }
  document.addEventListener('zunt-chat-pick', showTicks);
  return { tools, showTicks };
}

const entryOf = ({ id, name, memberProfileIds }: MessageGroup): ChatEntry => ({
  key: groupConversationKey(id),
  kind: 'group',
  name,
  nickname: '',
  detail: `${memberProfileIds.length} members`,
});
