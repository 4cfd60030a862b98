// Passes a word on to somebody of the team: to the one person who bears that name, or to nobody.
import type { DirectoryUser, MessageDirectory } from '#messenger/rules/records.ts';
import { retry } from '#page/retry.ts';
import { askFirst } from './confirm.ts';
import { activeProfile, addToHistory, conversation } from './conversation.ts';
import { ixoApi, posted, reasonOf } from './ixo-api.ts';
import { resolveMailbox } from './mailbox.ts';
import type { IxoMessengerAction } from './rules/records.ts';
import { namesakes, wasAskedFor } from './rules/relay.ts';
import { showBubble } from './talk.ts';

const SWITCHED = 'The selected mailbox changed before I could send that - could you ask again?';

export interface RelayTurn {
  /** The mailbox for which the turn was asked; '' on pages without one. */
  requestProfile: string;
  /** A file went with it. */
  readFile: boolean;
}

/** Sends at once what the person asked for in their own words. What only the answer names, a file's or a mail's wish perhaps, waits for a tap. */
export async function handleMessengerAction(action: IxoMessengerAction, { requestProfile, readFile }: RelayTurn): Promise<void> {
  const isSwitched = (): boolean => requestProfile !== '' && requestProfile !== activeProfile();
  const send = async (profile: string, { id, name }: DirectoryUser): Promise<void> => {
    const body = { profile, target: `direct:${id}`, body: action.message, viaIxo: true, clientMessageId: crypto.randomUUID() };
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
      const options = [member, ...others].map((user) => `${user.name} (${user.address})`).join(', ');
      const question = `More than one person on your team is named "${name}" - which one did you mean: ${options}?`;
      addToHistory({ role: 'assistant', content: question });
      return showBubble(question);
    }
    // The last two: the second may only say which of several people was meant.
    const own = conversation.history.filter(({ role }) => role === 'user').slice(-2);
    if (!readFile && wasAskedFor(name, own)) return send(profile, member);
    askFirst(`Send "${action.message}" to ${member.name}?`, () =>
      orSay(() => (isSwitched() ? Promise.resolve(showBubble(SWITCHED)) : send(profile, member))),
    );
  });
}
