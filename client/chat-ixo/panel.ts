// The assistant's panel over the writing box. A press outside, Escape or a phone's Back closes it.
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { field } from './box.ts';
import { chat } from './given.ts';
import { fillLanguages, findLanguages, selects } from './languages.ts';
import { rewrite } from './rewrite.ts';
import { serverStatus } from './server.ts';
import { status } from './status.ts';
import { sizeRow } from './text-size.ts';

const panel = h(
  'section',
  { id: 'chatIxoPanel', class: 'chat-ixo-panel', role: 'dialog', 'aria-label': 'IXO', popover: 'auto' },
  h('header', {}, h('span', { class: 'chat-ixo-face' }, icon('i-bot')), h('strong', {}, 'IXO')),
  h(
    'div',
    { class: 'chat-ixo-pair' },
    h('label', { class: 'field' }, 'I speak', selects.mine),
    h('label', { class: 'field' }, 'Other language', selects.other),
  ),
  h(
    'div',
    { class: 'chat-ixo-pair' },
    h('button', { type: 'button', 'data-ixo': 'improve', onclick: () => void rewrite('improve') }, icon('i-sparkles'), 'Improve my text'),
    h(
      'button',
      { type: 'button', 'data-ixo': 'translate', onclick: () => void rewrite('translate') },
      icon('i-languages'),
      'Translate my text',
    ),
  ),
  status,
  sizeRow,
);

const isOpen = (): boolean => panel.matches(':popover-open');

export function showPanel(): void {
  if (!isOpen()) panel.showPopover();
}

export function installPanel(): void {
  document.body.append(panel);
  const robot = chat.$('#chatRobot');
  robot.setAttribute('aria-controls', panel.id);
  robot.setAttribute('aria-expanded', 'false');
  robot.popoverTargetElement = panel;
  panel.addEventListener('beforetoggle', ({ newState }) => {
    const opens = newState === 'open';
    robot.setAttribute('aria-expanded', String(opens));
    if (opens) opened();
  });
  addEventListener(
    'resize',
    onceAFrame(() => isOpen() && place()),
  );
}

function opened(): void {
  place();
  fillLanguages();
  void serverStatus();
  void findLanguages();
  void showCallSound();
}

/** Over the writing box, in line with its right edge, and always within the window. */
function place(): void {
  const { top, right } = field().parentElement!.getBoundingClientRect();
  panel.style.setProperty('--below', `${Math.max(8, innerHeight - top + 10)}px`);
  panel.style.setProperty('--beside', `${Math.max(8, innerWidth - right)}px`);
}

let callSound: { refreshChoice(): void } | undefined;

async function showCallSound(): Promise<void> {
  if (callSound) {
    callSound.refreshChoice();
    return;
  }
  const tones = await services.loadCallTones?.().catch(() => undefined);
  if (!tones || callSound) return;
  const footer = tones.createCallToneFooter(() => chat.state.profile || '');
  callSound = footer;
  panel.append(footer);
}
