// A new business card of a mailbox, written and seen at once. The address book hears of it and sends it from there.

import { cardSides, HEIGHT, WIDTH } from '#mail/cards/card-sides.ts';
import { CARD_COLOURS, type CardDesign, lookOf, type WrittenCard } from '#mail/rules/business-card.ts';
import { api } from '#page/asking/api.ts';
import { sayRefusal } from '#page/forms/say-at-field.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { h } from '#ui/h.ts';
import { tellOnce } from '#windows/channel.ts';

export interface CardMaker {
  profile: string;
  name: string;
  address: string;
}

const ids = requestIds();

export function businessCardMaker({ profile, name, address }: CardMaker): HTMLElement[] {
  const field = (key: string, label: string, value = ''): HTMLLabelElement =>
    h('label', { class: 'field' }, label, h('input', { class: 'input', name: key, maxlength: 80, value, autocomplete: 'off' }));
  const shown = h('canvas', { class: 'suite-business', width: WIDTH, height: HEIGHT, role: 'img' });
  const said = h('p', { class: 'quiet', role: 'status' });
  const save = h('button', { class: 'button primary' }, 'Save');
  const form = h(
    'form',
    { class: 'suite-side', novalidate: true },
    field('name', 'Name', name),
    field('position', 'Position'),
    field('company', 'Company'),
    field('foot', 'Web or email', address),
    h(
      'fieldset',
      { class: 'choices' },
      h('legend', {}, 'Design'),
      Object.entries(CARD_COLOURS).map(([key, { label }], place) =>
        h('label', { class: 'tick' }, h('input', { type: 'radio', name: 'design', value: key, checked: place === 0 }), label),
      ),
    ),
    save,
    said,
  );
  const written = (): WrittenCard => {
    const typed = new FormData(form);
    const text = (key: string): string => String(typed.get(key) ?? '').trim();
    return { name: text('name'), lines: [text('position'), text('company')], foot: text('foot'), design: text('design') as CardDesign };
  };
  const begun = written();
  const unsaved = typedWords<[key: string, value: string][]>(`business-card ${profile}`);
  for (const [key, value] of unsaved.get() ?? []) (form.elements.namedItem(key) as HTMLInputElement | RadioNodeList).value = value;
  const draw = (): void => {
    const look = lookOf(written());
    shown.getContext('2d')!.clearRect(0, 0, WIDTH, HEIGHT);
    shown.getContext('2d')!.drawImage(cardSides(look)[0], 0, 0);
    shown.ariaLabel = [look.name, ...look.lines, look.foot].filter(Boolean).join(', ');
  };
  form.addEventListener('input', () => {
    said.textContent = '';
    unsaved.keep(isSame(written(), begun) ? undefined : ([...new FormData(form)] as [string, string][]));
    draw();
  });
  form.addEventListener('submit', async (event) => {
    event.preventDefault();
    const card = { profile, ...written() };
    save.disabled = true;
    try {
      await sendOnce(ids, card, (requestId) =>
        api('/api/business-cards', { method: 'POST', body: JSON.stringify({ ...card, requestId }) }),
      );
      if (isSame(card, { profile, ...written() })) unsaved.keep(undefined);
      said.textContent = 'Saved. Your contacts window sends it from now on.';
      tellOnce('zunt-business-cards', { profile });
    } catch (failure) {
      said.textContent = (failure as Error).message;
      sayRefusal(form, failure);
    }
    save.disabled = false;
  });
  draw();
  void document.fonts.load('600 20px "Inter Variable"').then(draw);
  return [h('div', { class: 'suite-stage' }, shown), form];
}
