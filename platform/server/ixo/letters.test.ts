import { expect, test } from 'vitest';
import type { IxoTurn } from '#ixo/rules/records.ts';
import { questionFor } from '#letter/rules/letter-orders.ts';
import { letterAnswer } from './letters.ts';

const FOUND = `Here's what I found for "Marta": Marta Keller (Harbour Estates) <m@h.example> [contactId: 5], Marta Keller [contactId: 6]. Which one would you like to use? When you pick one, use its exact contactId.`;
const asked = (content: string): IxoTurn[] => [
  { role: 'user', content: FOUND },
  { role: 'assistant', content },
];
const WHICH = 'I found Marta Keller (Harbour Estates); Marta Keller. Which one would you like to use?';
const SHALL_SIGN = questionFor({ tool: 'request_countersignature', recipientName: 'Jonas Weber' });
const HAPPY = 'The draft is on the page - have a read. Happy with it, or should I change anything?';

test.each<[said: string, history: IxoTurn[], action: object | undefined]>([
  ['A letter to Ann', [], { tool: 'search_recipients', query: 'Ann' }],
  ['Please write to Ann Lee.', [], { tool: 'search_recipients', query: 'Ann Lee' }],
  ['A letter to Marta thanking her for lunch', [], { tool: 'search_recipients', query: 'Marta' }],
  ['write to Marta Browning to invite her', [], { tool: 'search_recipients', query: 'Marta Browning' }],
  [FOUND, [], undefined],
  ['Harbour Estates', asked(WHICH), { tool: 'select_recipient', contactId: '5' }],
  ['the second', asked(WHICH), { tool: 'select_recipient', contactId: '6' }],
  ['Thank her for the plan', [], { tool: 'draft_content', instructions: 'Thank her for the plan' }],
  ['yes', asked(HAPPY), { tool: 'finalize' }],
  // What nobody ordered outright costs a yes, and a yes answers the last question alone.
  ['Jonas Weber should sign it too', asked(HAPPY), undefined],
  ['I will ask Jonas Weber to sign it', asked(HAPPY), undefined],
  ['yes', asked(SHALL_SIGN), { tool: 'request_countersignature', recipientName: 'Jonas Weber' }],
  ['yes, but the date is wrong', asked(HAPPY), undefined],
  ['ok, let me read it first', asked(HAPPY), undefined],
  ["I'm happy with it", asked(HAPPY), { tool: 'finalize' }],
  ['yes', asked('Fine. The letter stays as it is.'), undefined],
  ['Marta Keller', asked(WHICH), undefined],
  ['not Harbour Estates', asked(WHICH), undefined],
  ['no', asked(WHICH), undefined],
  ['wait a second', asked(WHICH), undefined],
  ['undo', [], undefined],
  ['help', [], undefined],
  ['where are my contacts', [], undefined],
  ["don't make it shorter", asked(HAPPY), undefined],
  ['Ask Jonas Weber to countersign it', asked(HAPPY), { tool: 'request_countersignature', recipientName: 'Jonas Weber' }],
  [
    'Jonas Weber',
    asked(`I couldn't find "Jonas" among your team - could you give me their exact name?`),
    { tool: 'request_countersignature', recipientName: 'Jonas Weber' },
  ],
  ['Thanks', asked(HAPPY), undefined],
  ['Thank you!', asked(HAPPY), undefined],
  ['No, leave it as it is', asked(HAPPY), undefined],
  ['What does the second paragraph mean?', asked(HAPPY), undefined],
  ['Could you make it shorter?', asked(HAPPY), { tool: 'draft_content', instructions: 'make it shorter' }],
  ['No, the rent is EUR 900', asked(HAPPY), undefined],
  ['A complaint about the lift', [], { tool: 'draft_content', instructions: 'A complaint about the lift' }],
  ['I should sign it', asked(HAPPY), undefined],
  ['ask Marta whether the lift is ready', [], { tool: 'draft_content', instructions: 'ask Marta whether the lift is ready' }],
  ["Don't ask Jonas Weber to countersign it", asked(HAPPY), undefined],
  ['“ask Jonas Weber to countersign it”', asked(HAPPY), undefined],
  ['ask Jonas Weber to sign the lease', [], { tool: 'draft_content', instructions: 'ask Jonas Weber to sign the lease' }],
  ['Jonas Weber must sign the lease', asked(HAPPY), undefined],
  ['Sign, stamp and certify it, please', asked(HAPPY), { tool: 'finalize' }],
  ['make it shorter', asked('Fine. The letter stays as it is.'), { tool: 'draft_content', instructions: 'make it shorter' }],
  ['e-mail it', [], { tool: 'distribute', channel: 'email' }],
  ['Jonas Weber', asked('Who should countersign the letter?'), { tool: 'request_countersignature', recipientName: 'Jonas Weber' }],
  ['Ask Jonas whether to sign it', asked(HAPPY), undefined],
  ['Ask Jonas not to sign it', asked(HAPPY), undefined],
  // A written letter keeps its address at such words.
  ["I'll give it to Felix Brandt", asked(HAPPY), undefined],
  ['address it to Felix Brandt', asked(HAPPY), { tool: 'search_recipients', query: 'Felix Brandt' }],
  [
    'use them again',
    [{ role: 'user', content: "Felix Brandt is selected, but their address isn't fully on file" }],
    { tool: 'search_recipients', query: 'Felix Brandt' },
  ],
  [HAPPY, [], undefined],
])('%.40s', (said, history, action) => expect(letterAnswer(said, history).letterAction).toEqual(action));
