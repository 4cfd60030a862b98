// A card is hidden after two questions, since it may be the one that somebody looked at for a day.
import { h } from '#ui/h.ts';
import { control } from './picker-parts.ts';
import type { BackgroundCard } from './rules/cards.ts';

interface HideQuestion {
  dialog: HTMLDialogElement;
  ask(card: BackgroundCard, owner: string): void;
  forget(): void;
}

export function hideQuestion(hide: (card: BackgroundCard, owner: string) => unknown): HideQuestion {
  const heading = h('h2', { id: 'hide-heading' });
  const text = h('p', { id: 'hide-text' });
  const choices = h('div');
  const dialog = h(
    'dialog',
    { class: 'confirm', 'aria-labelledby': 'hide-heading', 'aria-describedby': 'hide-text' },
    heading,
    text,
    choices,
  );
  let pending: { card: BackgroundCard; owner: string } | undefined;

  function forget(): void {
    pending = undefined;
    if (dialog.open) dialog.close();
  }
  dialog.addEventListener('close', () => {
    pending = undefined;
  });

  function step(title: string, words: string, buttons: (keep: HTMLButtonElement) => HTMLButtonElement[]): void {
    const keep = control({ kind: '', text: 'Keep card', press: forget });
    heading.textContent = title;
    text.textContent = words;
    choices.replaceChildren(...buttons(keep));
    if (!dialog.open) dialog.showModal();
    keep.focus();
  }

  const confirm = control.bind(undefined, {
    kind: 'is-primary',
    text: 'Hide card',
    press() {
      const asked = pending;
      forget();
      if (asked) void hide(asked.card, asked.owner);
    },
  });
  const next = control.bind(undefined, {
    kind: '',
    text: 'Continue',
    press() {
      if (!pending || !dialog.open) return;
      const words = `${pending.card.label} will move to your hidden backgrounds.`;
      step('Confirm hiding this card?', words, (keep) => [confirm(), keep]);
    },
  });
  return {
    dialog,
    forget,
    ask(card, owner) {
      pending = { card, owner };
      step('Hide this background?', card.label, (keep) => [keep, next()]);
    },
  };
}
