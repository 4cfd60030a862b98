// What the forms of the road need besides the register: the member's cards and addresses.
import { hearOtherWindows } from '#page/window-channel.ts';
import { APPLY, COMPANY, corporate } from './page.ts';
import { pageRead } from './page-read.ts';
import type { ContactsAnswer } from './rules/cards.ts';
import type { RoadSetup } from './rules/road.ts';

export const incubator = pageRead<ContactsAnswer>(`${COMPANY}/contacts`);
// Whoever misses somebody among the cards adds them in the address book, and comes back.
hearOtherWindows('record-saved', ({ record }) => record.startsWith('contacts/') && corporate() && incubator.again());

export const roadSetup = pageRead<RoadSetup>(`${APPLY}/setup`);
