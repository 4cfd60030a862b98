// What the assistant and the main page tell each other.

import type {} from '#ixo/services.ts';
import { topFloatingDialog } from '#windows/window-stack.ts';
import { broughtAs } from './add-to-page.ts';
import { $$ } from './dom.ts';

/** A dialog with an assistant of its own takes what is typed into the assistant while it is in front. */
window.__ixoTakeOverMessage = async (text) => {
  const front = topFloatingDialog() ?? $$('dialog[open]').at(-1);
  return !!(await broughtAs('assistants', front?.id ?? '')?.(text));
};
