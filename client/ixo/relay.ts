// Passes a word on to somebody of the team: to the one person who is meant, or to nobody.
import type { ChatLatest, DirectoryUser, LatestAnswer, MessageDirectory } from '#messenger/rules/records.ts';
import { postChatMessage } from '#page/sending/chat-post.ts';
import { askInWords } from './confirm.ts';
import { activeProfile, addToHistory } from './conversation.ts';
import { ixoApi, reasonOf } from './ixo-api.ts';
import { resolveMailbox } from './mailbox.ts';
import type { IxoMessengerAction } from './rules/records.ts';
import { askWhichOne, askWho, meantBy } from './rules/relay.ts';
import { showBubble } from './talk.ts';
import { secondThought } from './voice/hush.ts';

const SWITCHED = 'The selected mailbox changed before I could send that - could you ask again?';

interface RelayTurn {
  /** The mailbox for which the turn was asked; '' on pages without one. */
  requestProfile: string;
  /** The person's own words. */
  said: string;
  /** They ordered it, word for word. */
  isOrdered: boolean;
  /** Nobody types an order twice because the line was bad. */
  giveBack(): void;
}

/** Sends at once what the person ordered. What they only asked about, or what a mail or a file wants, waits for a yes. */
export async function handleMessengerAction(
  action: IxoMessengerAction,
  { requestProfile, said, isOrdered, giveBack }: RelayTurn,
): Promise<void> {
  const isSwitched = (): boolean => requestProfile !== '' && requestProfile !== activeProfile();
  const send = async (profile: string, { id, name }: DirectoryUser): Promise<void> => {
    const body = { profile, target: `direct:${id}`, body: action.message, viaIxo: true };
    // Whoever asks him again, because only the answer was lost, means the same message.
    await postChatMessage(ixoApi, body);
    if (!isSwitched()) showBubble(`Done - I told ${name}.`);
  };
  const orSay = async (work: () => Promise<void>): Promise<void> => {
    try {
      await work();
    } catch (failure) {
      showBubble(`I couldn't send that: ${reasonOf(failure)}`);
      if (!isSwitched()) giveBack();
    }
  };

  await orSay(async () => {
    const { profile, othersName } = await resolveMailbox();
    if (requestProfile && requestProfile !== profile) return showBubble(SWITCHED);
    const query = `?profile=${encodeURIComponent(profile)}`;
    const [{ users }, { latest }] = await Promise.all([
      ixoApi<MessageDirectory>(`/api/message-directory${query}`),
      ixoApi<LatestAnswer>(`/api/messages/latest${query}`),
    ]);
    if (isSwitched()) return showBubble(SWITCHED);
    const [member, ...others] = meantBy(users, action, said, ({ id }) => id !== profile && hasWritten(latest[`direct:${id}`]));
    if (!member || others.length > 0) {
      const name = action.recipientName;
      const question = member ? askWhichOne(name, [member, ...others]) : askWho(name);
      // The answer comes with the next turn.
      addToHistory({ role: 'assistant', content: question });
      return showBubble(question);
    }
    // "I am late" from a colleague's mailbox says that they are.
    const doubt = secondThought();
    if (!doubt && isOrdered && !othersName) return send(profile, member);
    // It may have been another order, which he doesn't carry out.
    const why = doubt?.heard ? `You then said "${doubt.heard}", so I stopped. ` : '';
    const sender = othersName && ` as ${othersName}`;
    askInWords(
      `${why}Shall I send "${action.message}" to ${member.name} (${member.address})${sender} now?`,
      () => orSay(() => (isSwitched() ? Promise.resolve(showBubble(SWITCHED)) : send(profile, member))),
      `Without a yes I didn't send the earlier message to ${member.name}.`,
    );
  });
}

const hasWritten = (chat: ChatLatest[string] | undefined): boolean => !!chat && (chat.own || chat.often > 0);
