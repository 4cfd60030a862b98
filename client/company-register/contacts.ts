// What the forms of the road need besides the register: the member's cards and addresses.
import { APPLY, COMPANY } from './page.ts';
import { pageRead } from './page-read.ts';
import type { ContactsAnswer } from './rules/cards.ts';
import type { RoadSetup } from './rules/road.ts';

export const incubator = pageRead<ContactsAnswer>(`${COMPANY}/contacts`);
export const roadSetup = pageRead<RoadSetup>(`${APPLY}/setup`);
