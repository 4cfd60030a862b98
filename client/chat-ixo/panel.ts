// The assistant's panel over the writing box. A press outside, Escape or a phone's Back closes it.
import { unlockVoice } from '#page/device/unlock-voice.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { letBackHide } from '#windows/back/back-steps.ts';
import { field } from './box.ts';
import { chat } from './given.ts';
import { fillLanguages, findLanguages, nameOf, selects } from './languages.ts';
import { rewrite } from './rewrite.ts';
import { installSearch, search } from './search/results.ts';
import { serverStatus } from './server.ts';
import { note, status } from './status.ts';
import { sizeRow } from './text-size.ts';
import { connect, isHearing, listen, listeningNote, type Mode, turn } from './voice/ears.ts';
import { heard, talk } from './voice/heard.ts';

const hearing = (mode: Mode, picture: SVGSVGElement, name: string): HTMLButtonElement =>
  h(
    'button',
    {
      type: 'button',
      'data-ixo': mode,
      'aria-pressed': 'false',
      onclick() {
        if (mode === 'interpret') unlockVoice();
        void listen(mode);
      },
    },
    picture,
    name,
  );
const dictate = hearing('dictate', icon('i-mic'), 'Speak, IXO writes');
const interpreter = hearing('interpret', icon('i-audio-lines'), 'Interpreter');
const turnButton = h('button', {
  class: 'button',
  type: 'button',
  'data-ixo': 'turn',
  hidden: true,
  onclick: () => void listen('interpret', { again: true, speaker: turn === 'mine' ? 'other' : 'mine' }),
});

const wanted = h('input', {
  type: 'search',
  maxlength: 300,
  placeholder: 'Search the internet',
  'aria-label': 'Search the internet',
});
const searchForm = h(
  'form',
  {
    class: 'search chat-ixo-search',
    role: 'search',
    onsubmit(event: Event) {
      event.preventDefault();
      const words = wanted.value.trim() || field().value;
      if (words.trim()) panel.hidePopover();
      void search(words);
    },
  },
  wanted,
  h('button', { class: 'icon-button', title: 'Search', 'aria-label': 'Search' }, icon('i-search')),
);

/** The robot pulses while he listens, also where the panel is closed. */
function mark(): void {
  chat.$('#chatRobot').classList.toggle('is-listening', isHearing('dictate') || isHearing('interpret'));
  dictate.ariaPressed = String(isHearing('dictate'));
  interpreter.ariaPressed = String(isHearing('interpret'));
  turnButton.hidden = !turn;
  if (turn) turnButton.textContent = `Now: ${nameOf(turn)} ⇄`;
}

const callSoundPlace = h('div', { class: 'chat-ixo-call-sound' });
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
  h('div', { class: 'chat-ixo-pair' }, dictate, interpreter),
  h('div', { class: 'chat-ixo-turns' }, h('label', { class: 'tick' }, talk, 'Talk with me'), turnButton),
  searchForm,
  status,
  sizeRow,
  callSoundPlace,
);

const isOpen = (): boolean => panel.matches(':popover-open');

export function showPanel(): void {
  if (!isOpen()) panel.showPopover();
}

export function installPanel(): void {
  for (const select of [selects.mine, selects.other])
    select.addEventListener('change', () => isHearing('dictate') && void listen('dictate', { again: true }));
  // The next blank would press "Improve" once more.
  panel.addEventListener(
    'mousedown',
    (event) => (event.target as Element).closest('[data-ixo]') && chat.goOnWriting() && event.preventDefault(),
  );
  document.body.append(panel);
  letBackHide(panel);
  installSearch();
  connect(heard, mark);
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
  new ResizeObserver(() => isOpen() && giveWay()).observe(field().parentElement!);
}

function opened(): void {
  place();
  fillLanguages();
  void serverStatus();
  void findLanguages();
  void showCallSound();
  if (!status.textContent) note(listeningNote());
}

/** Over the writing box, in line with its right edge, and always within the window. */
function place(): void {
  const { top, right } = field().parentElement!.getBoundingClientRect();
  panel.style.top = '';
  panel.style.setProperty('--below', `${Math.max(8, innerHeight - top + 10)}px`);
  panel.style.setProperty('--beside', `${Math.max(8, innerWidth - right)}px`);
}

/** What he writes needs more room. It comes from the panel's foot: what is pressed in it stays in its place. */
function giveWay(): void {
  const { top } = panel.getBoundingClientRect();
  place();
  panel.style.top = `${Math.max(top, panel.getBoundingClientRect().top)}px`;
  // Whoever speaks still finds the button that ends it.
  panel.querySelector('[aria-pressed="true"]')?.scrollIntoView({ block: 'nearest' });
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
  callSoundPlace.append(footer);
}
