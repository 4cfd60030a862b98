// Passes a word on to somebody of the team: to the one person who bears that name, or to nobody.
import type { DirectoryUser, MessageDirectory } from '#messenger/rules/records.ts';
import { retry } from '#page/retry.ts';
import { newId } from '#page/rules/new-id.ts';
import { askFirst } from './confirm.ts';
import { activeProfile, addToHistory } from './conversation.ts';
import { ixoApi, posted, reasonOf } from './ixo-api.ts';
import { resolveMailbox } from './mailbox.ts';
import type { IxoMessengerAction } from './rules/records.ts';
import { askWhichOne, namesakes } from './rules/relay.ts';
import { showBubble } from './talk.ts';

const SWITCHED = 'The selected mailbox changed before I could send that - could you ask again?';

export interface RelayTurn {
  /** The mailbox for which the turn was asked; '' on pages without one. */
  requestProfile: string;
  /** The person said it in their own words. */
  isDictated: boolean;
}

/** Sends at once what the person dictated. What only the answer says, a file's or a mail's wish perhaps, waits for a tap. */
export async function handleMessengerAction(action: IxoMessengerAction, { requestProfile, isDictated }: RelayTurn): Promise<void> {
  const isSwitched = (): boolean => requestProfile !== '' && requestProfile !== activeProfile();
  const send = async (profile: string, { id, name }: DirectoryUser): Promise<void> => {
    const body = { profile, target: `direct:${id}`, body: action.message, viaIxo: true, clientMessageId: newId() };
    // The server takes it once, should only the answer have been lost.
    await retry(() => ixoApi('/api/messages', posted(body)), { waits: [1000] });
    if (!isSwitched()) showBubble(`Done - I told ${name}.`);
  };
  const orSay = async (work: () => Promise<void>): Promise<void> => {
    try {
      await work();
    } catch (failure) {
      showBubble(`I couldn't send that: ${reasonOf(failure)}`);
    }
  };

  await orSay(async () => {
    const { profile } = await resolveMailbox();
    if (requestProfile && requestProfile !== profile) return showBubble(SWITCHED);
    const { users } = await ixoApi<MessageDirectory>(`/api/message-directory?profile=${encodeURIComponent(profile)}`);
    if (isSwitched()) return showBubble(SWITCHED);
    const [member, ...others] = namesakes(users, action);
    const name = action.recipientName;
    if (!member) return showBubble(`I couldn't find "${name}" on your team - could you give me their exact name?`);
    if (others.length > 0) {
      const question = askWhichOne(name, [member, ...others]);
      addToHistory({ role: 'assistant', content: question });
      return showBubble(question);
    }
    if (isDictated) return send(profile, member);
    askFirst(`Send "${action.message}" to ${member.name}?`, () =>
      orSay(() => (isSwitched() ? Promise.resolve(showBubble(SWITCHED)) : send(profile, member))),
    );
  });
}
