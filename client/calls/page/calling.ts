// The one who is called stands large on the screen until somebody is there. So does the only other one in a call whose picture nobody
// sees: their face and name, and how long the two have been talking.
import { minutes } from '#messenger/rules/chat-times.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { h } from '#ui/h.ts';
import { initialsOf } from '../rules/call-inputs.ts';
import { inputs } from './call.ts';
import { $ } from './dom.ts';

const BEGAN_KEY = 'zunt-call-began';

/** The names of the others in the room. */
let others: readonly string[] = [];
let isPictureSeen = false;
/** Since when somebody is there; 0 until then. */
let began = 0;
let ticking: ReturnType<typeof setInterval> | undefined;

function draw(name: string): void {
  if ($('#callingName').textContent === name) return;
  $('#callingName').textContent = name;
  const place = $('#callingFace');
  const showInitials = (): void => {
    place.dataset.initials = initialsOf(name);
  };
  delete place.dataset.initials;
  place.replaceChildren();
  if (!inputs.face) {
    showInitials();
    return;
  }
  const picture = h('img', { src: inputs.face, alt: '' });
  picture.addEventListener('error', showInitials);
  picture.addEventListener('load', () => delete place.dataset.initials);
  place.append(orStandIn(picture, new Text()));
}

export function showCalling(): void {
  if (!inputs.called) return;
  draw(inputs.called.name);
  $('#callingTime').textContent = 'Ringing…';
  $('#calling').hidden = false;
}

/** It rings no longer: somebody came whose picture isn't there yet, or nobody will. */
export function stopCalling(): void {
  if (!began) $('#callingTime').textContent = '';
}

/** Somebody is there: their picture has come, or will not. */
export function endCalling(): void {
  if (began) return;
  const [token, at] = (recallForTab(BEGAN_KEY) ?? '').split(' ');
  // The page was loaded again in the midst of the call.
  began = token === inputs.token ? Number(at) : Date.now();
  rememberForTab(BEGAN_KEY, `${inputs.token} ${began}`);
  showPartner();
}

export function othersAre(names: readonly string[]): void {
  others = names;
  showPartner();
}

export function picturesAreSeen(areSeen: boolean): void {
  isPictureSeen = areSeen;
  showPartner();
}

function showPartner(): void {
  if (!began) return;
  const [name] = others;
  const isShown = others.length === 1 && !!name && !isPictureSeen && !inputs.isPrivateChat;
  const screen = $('#calling');
  screen.hidden = !isShown;
  clearInterval(ticking);
  if (!isShown) return;
  screen.classList.add('is-connected');
  draw(name);
  const tick = (): void => {
    $('#callingTime').textContent = minutes((Date.now() - began) / 1000);
  };
  tick();
  ticking = setInterval(tick, 1000);
}

/** Whoever comes into this call again begins anew. */
export const forgetTime = (): void => rememberForTab(BEGAN_KEY, undefined);

/** The call is over, or never began. */
export function hideCalling(): void {
  clearInterval(ticking);
  began = 0;
  others = [];
  $('#calling').hidden = true;
}
