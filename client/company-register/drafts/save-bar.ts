// What has become of the words that were typed last: in a line under the page's head, and beside every other "Save step".
import { announce } from '#page/drawing/announce.ts';
import { h } from '#ui/h.ts';

interface Buttons {
  /** True when an answer is on its way, which is told then. */
  save(): boolean;
  /** Chooses the words of this device, where the server has others. False when there is nothing to choose. */
  recover(): boolean;
}

interface SaveBar {
  say(text: string, about: { isTrouble: boolean; mayRecover: boolean }): void;
  /** Whoever pressed a button hears no more of it. */
  typedOn(): void;
  /** Another "Save step" with its status. */
  control(): HTMLElement;
}

export function saveBar({ save, recover }: Buttons): SaveBar {
  const labels: HTMLElement[] = [h('p', { class: 'quiet' })];
  /** Somebody pressed a button, and has typed nothing since. */
  let isAsked = false;
  const saveAsked = (): void => {
    const isAnswered = save();
    isAsked = true;
    bar.classList.add('is-told');
    if (!isAnswered) announce(labels[0]!.textContent);
  };
  const recoverAsked = (): void => {
    if (recover()) isAsked = true;
  };
  const saveButton = (): HTMLElement => h('button', { class: 'button', type: 'button', onclick: saveAsked }, 'Save step');
  const recoverButton = h('button', { class: 'button', type: 'button', hidden: true, onclick: recoverAsked }, 'Save my recovered version');
  const bar = h('div', { class: 'xr-drafts' }, labels[0], recoverButton, saveButton());
  document.querySelector('.xr-head')?.after(bar);
  return {
    /** Narrow screens have room for what was asked for, and for trouble; those who hear the page are told no more either. */
    say(text, { isTrouble, mayRecover }) {
      for (const label of labels) label.textContent = text;
      bar.classList.toggle('is-told', isTrouble || isAsked);
      if (isTrouble || isAsked) announce(text);
      recoverButton.hidden = !mayRecover;
    },
    typedOn() {
      isAsked = false;
    },
    control() {
      const label = h('small', {}, labels[0]!.textContent);
      labels.push(label);
      return h('div', { class: 'xr-drafts' }, saveButton(), label);
    },
  };
}
