// One capsule for all ways to call the open chat. While a call runs, a press on it ends the call.
import { COCKPIT_PART } from '#page/page-flags.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from '../dom.ts';
import { sendCallLink, toggleChatInvite } from '../invitations/panel.ts';
import { state } from '../state.ts';
import { isCalling } from './call-window.ts';
import { endFromBar, startChatCall } from './outgoing-call.ts';
import './call-menu.css';

export function installCallMenu(): void {
  const [video, voice, schedule] = [$('#chatCall'), $('#chatVoiceCall'), $('#chatInvite')];
  const menu = h('div', { class: 'menu chat-head-calls-menu', role: 'menu', 'aria-label': 'Calls', popover: 'auto' });
  const capsule = h(
    'button',
    { class: 'chat-head-calls', type: 'button', title: 'Calls', 'aria-label': 'Calls', 'aria-haspopup': 'menu' },
    icon('i-video'),
    icon('i-phone'),
  );
  capsule.popoverTargetElement = menu;
  // The desk's column is too narrow for it beside the name.
  if (COCKPIT_PART) $('#chatVoice').before(capsule);
  else video.parentElement!.append(capsule);
  video.parentElement!.classList.add('has-one');
  document.body.append(menu);

  const offer = (button: HTMLButtonElement, label: string, action: () => unknown): HTMLElement[] => {
    if (button.disabled) return [];
    const press = (): void => {
      menu.hidePopover();
      void action();
    };
    return [h('button', { type: 'button', role: 'menuitem', onclick: press }, label)];
  };
  const reach = arrowControls(menu, 'button');
  menu.addEventListener('beforetoggle', ({ newState }) => {
    if (newState !== 'open') return;
    const isMember = state.chatEntry?.kind === 'member';
    menu.replaceChildren(
      ...offer(voice, 'Voice call', () => startChatCall(true)),
      ...offer(video, 'Video call', () => startChatCall()),
      ...(isMember ? offer(schedule, 'Send call link', sendCallLink) : []),
      ...offer(schedule, 'Schedule call', toggleChatInvite),
    );
    const { right, top, bottom } = capsule.getBoundingClientRect();
    menu.style.right = `${innerWidth - right}px`;
    if (COCKPIT_PART) menu.style.bottom = `${innerHeight - top + 6}px`;
    else menu.style.top = `${bottom + 6}px`;
    reach();
  });
  capsule.addEventListener(
    'click',
    (press) => {
      if (!isCalling()) return;
      press.preventDefault();
      press.stopPropagation();
      endFromBar();
    },
    { capture: true },
  );
  const follow = (): void => {
    capsule.disabled = video.disabled && voice.disabled;
  };
  const watch = new MutationObserver(follow);
  for (const button of [video, voice]) watch.observe(button, { attributeFilter: ['disabled'] });
  follow();
}
