// The chat as a column of the office desk. The desk carries, sizes and wakes it; the two talk by window messages.
import { h } from '#ui/h.ts';
import { $ } from '../dom.ts';
import { showsOnDesk } from '../office-calls/call-window.ts';
import { type DeskPhoto, isDeskPhoto, type MeetingPerson, meetingPeople } from '../rules/desk-messages.ts';
import { state } from '../state.ts';
import { installCarry } from './carry.ts';
import { installFades } from './fades.ts';
import { installSheets } from './sheets.ts';
import { tellCockpit } from './tell.ts';

const ACTIVE_MS = 1000;
const NEAR_MS = 2600;
const OF_ITS_OWN = 'a, button, img, video, audio, .message-attachments, .chat-card, .chat-invitation';

export function installDeskColumn(): void {
  tellActivity();
  tellChosen();
  const fade = installFades();
  installSheets();
  installCarry();
  growWhenTouched();
  hearDesk({
    call: ({ key }) => showsOnDesk(!!key),
    people: ({ key }) => showPeople(meetingPeople(key)),
    desk({ value }) {
      if (!isDeskPhoto(value)) return;
      const isFirst = !document.documentElement.classList.contains('has-desk');
      showDeskPhoto(value);
      if (isFirst) fade();
    },
    files({ value }) {
      if (!document.body.classList.contains('chat-open') || !Array.isArray(value)) return;
      const dataTransfer = new DataTransfer();
      for (const file of value) if (file instanceof File) dataTransfer.items.add(file);
      // As if they had been dropped here.
      $('#teamMessageList').dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true }));
    },
  });
  tellCockpit('ready');
}

interface FromDesk {
  source?: string;
  type?: string;
  key?: unknown;
  value?: unknown;
}

function hearDesk(ways: Record<string, (message: FromDesk) => unknown>): void {
  addEventListener('message', ({ origin, source, data }: MessageEvent<FromDesk | null>) => {
    if (origin !== location.origin || source !== parent || data?.source !== 'zunt-cockpit') return;
    if (Object.hasOwn(ways, data.type ?? '')) ways[data.type!]!(data);
  });
}

/** The desk stays awake while somebody works here. */
function tellActivity(): void {
  let toldAt = Number.NEGATIVE_INFINITY;
  const told = (): void => {
    const now = performance.now();
    if (now - toldAt <= ACTIVE_MS) return;
    toldAt = now;
    tellCockpit('active');
  };
  for (const sign of ['pointerdown', 'pointermove', 'keydown', 'wheel'])
    document.addEventListener(sign, told, { capture: true, passive: true });
}

/** Files that are dropped on the desk go to the open chat. */
function tellChosen(): void {
  let told = '';
  new MutationObserver(() => {
    const key = document.body.classList.contains('chat-open') ? (state.chatEntry?.key ?? '') : '';
    if (key === told) return;
    told = key;
    tellCockpit('chosen', { key });
  }).observe(document.body, { attributeFilter: ['class'] });
}

const people = h('div', { class: 'cockpit-people', role: 'group', 'aria-label': 'In the meeting' });

function showPeople(shown: readonly MeetingPerson[]): void {
  people.replaceChildren(
    ...shown.map(({ id, name }) => {
      const out = h('button', { class: 'button', type: 'button', 'aria-label': `Kick off ${name}` }, 'Kick off');
      out.addEventListener('click', () => {
        out.disabled = true;
        tellCockpit('kick', { key: id });
      });
      return h('span', { class: 'cockpit-person' }, h('span', {}, name), out);
    }),
  );
  if (shown.length === 0) people.remove();
  else if (!people.isConnected) $('#chatHead').after(people);
}

function showDeskPhoto({ photo, x, y, w, h: height }: DeskPhoto): void {
  const { style, classList } = document.documentElement;
  style.setProperty('--desk-photo', `url("${photo}")`);
  style.setProperty('--desk-size', `${w}px ${height}px`);
  // This changes with every step of a carried column. As a variable, it would have the whole page styled anew each time.
  style.backgroundPosition = `0 0, ${x}px ${y}px`;
  classList.add('has-desk');
}

/** For a moment, to be read from farther away. */
function growWhenTouched(): void {
  const ends = new WeakMap<Element, ReturnType<typeof setTimeout>>();
  $('#teamMessageList').addEventListener('click', ({ target }) => {
    const message = (target as Element).closest('article');
    if (!message || (target as Element).closest(OF_ITS_OWN)) return;
    clearTimeout(ends.get(message));
    message.classList.add('is-near');
    ends.set(
      message,
      setTimeout(() => message.classList.remove('is-near'), NEAR_MS),
    );
  });
}
