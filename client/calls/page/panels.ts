// The chat and "More" lie over the pictures, one at a time.
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { writesOn } from '#windows/keyboard/writing-on.ts';
import { inputs } from './call.ts';
import { $ } from './dom.ts';

const BUTTONS = { '#callChat': '#chatToggle', '#callMore': '#more' } as const;
type Panel = keyof typeof BUTTONS;

const steps = {
  '#callChat': stepWhileOpen(() => openPanel('#callChat', false)),
  '#callMore': stepWhileOpen(() => openPanel('#callMore', false)),
};

/** A private chat is its words, and nothing would be left without them: only their own button puts them away. */
const staysOpen = (panel: Panel): boolean => panel === '#callChat' && inputs.isPrivateChat;

export function openPanel(panel: Panel, open: boolean): void {
  $(panel).hidden = !open;
  steps[panel](open && !staysOpen(panel));
  $(BUTTONS[panel]).setAttribute('aria-expanded', String(open));
  if (panel !== '#callChat' || !open) return;
  const unread = $('#chatUnread');
  unread.hidden = true;
  unread.textContent = '';
  (writesOn() ?? $('#chatText')).focus();
}

export function installPanels(): void {
  $('#chatToggle').addEventListener('click', () => {
    openPanel('#callMore', false);
    openPanel('#callChat', !!$('#callChat').hidden);
  });
  $('#more').addEventListener('click', () => {
    if (!staysOpen('#callChat')) openPanel('#callChat', false);
    openPanel('#callMore', !!$('#callMore').hidden);
  });
  $('#callMore').addEventListener('click', ({ target }) => (target as Element).closest('button') && openPanel('#callMore', false));
  document.addEventListener('pointerdown', ({ target }) => {
    if (!(target as Element).closest('#callMore, #more')) openPanel('#callMore', false);
  });
  document.addEventListener('keydown', ({ key }) => {
    if (key !== 'Escape') return;
    for (const panel of ['#callMore', '#callChat'] as const) {
      if ($(panel).hidden || staysOpen(panel)) continue;
      openPanel(panel, false);
      $(BUTTONS[panel]).focus();
    }
  });
}
