// What the assistant and the main page tell each other.

import type {} from '#ixo/services.ts';
import { broughtAs } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { topFloatingDialog } from '#windows/floating/window-stack.ts';

/** A dialog with an assistant of its own takes what is typed into the assistant while it is in front. */
window.__ixoTakeOverMessage = async (text) => {
  const front = topFloatingDialog() ?? $$('dialog[open]').at(-1);
  return !!(await broughtAs('assistants', front?.id ?? '')?.(text));
};

/** The chat message that he was told last, and its conversation. What he proposes is for these words alone. */
let told: { target: string; body: string } | undefined;

window.__ixoPageContext = () => {
  const { composer, messenger } = services;
  const showsChats = state.view === 'messages';
  if (composer?.isOpen() && !(showsChats && state.ixoLastActiveSurface === 'team-message')) {
    const isWritten = Object.values(composer.writtenText()).some((text) => text.trim());
    return isWritten ? { mode: 'compose', context: composer.draft() } : null;
  }
  if (!showsChats || !messenger) return null;
  told = { target: state.messageTarget, body: messenger.writtenText() };
  return { mode: 'team-message', context: { body: told.body } };
};

const CHANGED = "IXO's update couldn't be applied - your message or conversation changed while he was working. Try again.";

window.__ixoHandlePageAction = async (action) => {
  const { composer, messenger, chatIxo } = services;
  if (action?.tool === 'apply_compose_content' && composer) {
    const fits = composer.isOpen() && (await composer.applyProposal(action));
    if (!fits) toast(CHANGED, 'error');
    return fits;
  }
  if (action?.tool !== 'apply_team_message_content') return false;
  const fits = state.view === 'messages' && told?.target === state.messageTarget && told.body === messenger?.writtenText();
  told = undefined;
  if (!fits) {
    toast(CHANGED, 'error');
    return false;
  }
  if (!chatIxo?.propose(action.body)) messenger!.writeText(action.body);
  toast("IXO updated your message - review it, then send when you're happy");
  return true;
};
