// What the forms of the road need besides the register: the member's cards and addresses. Each is read once, and again after it changed.
import { api } from './api.ts';
import { APPLY, COMPANY, page, render } from './page.ts';
import type { ContactsAnswer, IncubatorCard } from './rules/cards.ts';
import type { RoadSetup } from './rules/road.ts';

/** Begins a read unless it runs, and draws the page when it ends. A failure counts as nothing found. */
export function readOnce<Answer>(name: string, address: string, keep: (answer: Partial<Answer>) => void): undefined {
  const { loading } = page.state;
  if (loading[name]) return;
  loading[name] = true;
  void api<Partial<Answer>>(address)
    .catch((): Partial<Answer> => ({}))
    .then((answer) => {
      keep(answer);
      loading[name] = false;
      render();
    });
}

export const incubator = (): IncubatorCard[] | undefined =>
  page.state.contacts ??
  readOnce<ContactsAnswer>('contacts', `${COMPANY}/contacts`, ({ contacts = [] }) => {
    page.state.contacts = contacts;
  });

export const roadSetup = (): RoadSetup | undefined =>
  page.state.roadSetup ??
  readOnce<RoadSetup>('roadSetup', `${APPLY}/setup`, ({ domains = [], own = [] }) => {
    page.state.roadSetup = { domains, own };
  });
