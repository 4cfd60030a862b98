// Where a file for the chat comes from: the paperclip's menu.
import { services } from '#page/services.ts';
import { arrowControls } from '#ui/arrow-rows.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { letBackHide } from '#windows/back/back-steps.ts';
import { cloudFiles, showCloudFiles } from './cloud-files.ts';
import { chat } from './given.ts';

const way = (picture: SVGSVGElement, name: string, choose: () => unknown): HTMLButtonElement =>
  h('button', { type: 'button', role: 'menuitem', onclick: () => void choose() }, picture, name);

async function makeCard(): Promise<void> {
  const { state, api, toast, loadTeamMessages } = chat;
  if (!state.messageTarget) return;
  try {
    await services.cardMaker!.openCardMaker({ state, api, toast, reload: loadTeamMessages, pickCloud: showCloudFiles });
  } catch {
    toast('The business card could not be opened', 'error');
  }
}

export function installAttachWays(): void {
  const clip = chat.$('#chatAttach');
  const card = way(icon('i-contact-round'), 'Business card', () => {
    ways.hidePopover();
    return makeCard();
  });
  const ways = h(
    'div',
    { id: 'chatAttachWays', class: 'chat-attach-ways', role: 'menu', 'aria-label': 'Attach', popover: 'auto' },
    way(icon('i-monitor-smartphone'), 'This device', () => {
      ways.hidePopover();
      chat.chooseFiles();
    }),
    way(icon('i-cloud'), 'DOROVarez', () => {
      ways.hidePopover();
      return showCloudFiles();
    }),
    card,
  );
  document.body.append(ways, cloudFiles);
  letBackHide(cloudFiles);
  const reach = arrowControls(ways, 'button:not([hidden])');
  clip.setAttribute('aria-haspopup', 'menu');
  clip.popoverTargetElement = ways;
  for (const above of [ways, cloudFiles])
    above.addEventListener('beforetoggle', ({ newState }) => {
      if (newState !== 'open') return;
      // A phone has one button for all that can be added.
      const { left, top } = (clip.checkVisibility() ? clip : clip.closest('.writing')!).getBoundingClientRect();
      above.style.setProperty('--beside', `${Math.max(8, left)}px`);
      above.style.setProperty('--below', `${Math.max(8, innerHeight - top + 8)}px`);
      card.hidden = !services.cardMaker;
      if (above === ways) reach();
    });
}
