// On a slow line people press before the page knows whose it is. What needs a mailbox waits for that, so that no press is lost.
import { addToPage } from '../add-to-page.ts';
import { state } from '../state.ts';

let settle = (): void => {};
const settled = new Promise<void>((resolve) => {
  settle = resolve;
});
addToPage({ personKnown: () => settle(), notStarted: () => settle() });

/** Until the person's mailbox is known, or it is clear that there is none. */
export const personSettled = async (): Promise<void> => (state.profile ? undefined : settled);
