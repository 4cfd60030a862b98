// The assistant in the chat's writing box, loaded when the chats are there.
import { onceAFrame } from '#ui/once-a-frame.ts';
import { installAttachWays } from './attach-ways.ts';
import { field, grow, hearOthersWrite } from './box.ts';
import { conversation, take } from './given.ts';
import { fillLanguages } from './languages.ts';
import { installPanel, showPanel } from './panel.ts';
import { hideWhenBlank, installPolishBar } from './polish-bar.ts';
import { followBox, propose, rewrite, undoByKey } from './rewrite.ts';
import { search } from './search/results.ts';
import type { ChatIxo, ChatIxoServices } from './services.ts';
import { showKeptSize, textSize } from './text-size.ts';
import { listen, stopListening } from './voice/ears.ts';
import './chat-ixo.css';

const helper: ChatIxo = { grow, textSize, rewrite, propose, showPanel, search, listen, stopListening };
let isInstalled = false;

export function installChatIxo(given: ChatIxoServices): ChatIxo {
  if (isInstalled) return helper;
  isInstalled = true;
  take(given);
  hearOthersWrite(() => {
    followBox();
    hideWhenBlank();
    // What is said then would go along into the next chat.
    if (!conversation()) stopListening();
  });
  const box = field();
  box.spellcheck = true;
  box.addEventListener('keydown', undoByKey);
  const growSoon = onceAFrame(grow);
  // By then the browser has brought the caret into sight.
  box.addEventListener('input', growSoon);
  // An empty box says something longer then, for which a phone has no room in one line.
  given.$('#chatSeal').addEventListener('click', growSoon);
  // The room for its words has changed. An iPhone's keyboard makes only the conversation lower, not the page.
  new ResizeObserver(grow).observe(box.closest('.team-chat')!);
  let isSeen = false;
  const row = box.closest('.writing')!;
  new ResizeObserver(() => {
    if (row.clientWidth > 0 === isSeen) return;
    isSeen = !isSeen;
    if (isSeen) growSoon();
    else stopListening();
  }).observe(row);
  installPanel();
  installPolishBar();
  installAttachWays();
  followBox();
  fillLanguages();
  showKeptSize();
  return helper;
}
