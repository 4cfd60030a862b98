// How a bank card looks, chosen by whoever has it or gave it. The bank's open pages hear of it and show it at once.

import { plainFace } from '#bank/cards/sides.ts';
import { CARD_DESIGNS, cardLabel, type SuiteCard } from '#bank/rules/cards.ts';
import { followSignOut } from '#identity/session-news.ts';
import { api } from '#page/asking/api.ts';
import { pageFinder } from '#page/find.ts';
import { pageData } from '#page/page-data.ts';
import type { PageIds } from '#page/page-ids.ts';
import { busy } from '#page/sending/busy.ts';
import { AGAIN_AFTER, soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { tellOnce } from '#windows/channel.ts';
import { installWindows } from '#windows/install.ts';
import { businessCardMaker, type CardMaker } from './business-card.ts';

const $ = pageFinder<PageIds['card-suite']>();
const { cards = [], maker } = pageData<{ cards: SuiteCard[]; maker: CardMaker }>();
const query = new URLSearchParams(location.search);
const asked = query.get('bankCard');
let card = cards.find(({ id }) => id === asked) ?? cards[0];
let design = card?.design ?? '';
let isSaving = false;
let said = '';

function choose(next: SuiteCard): void {
  card = next;
  ({ design } = next);
  said = '';
  draw();
}

async function save(of: SuiteCard): Promise<void> {
  const wanted = design;
  isSaving = true;
  said = '';
  draw();
  try {
    const body = JSON.stringify({ design: wanted });
    const path = `/marketplace/api/bank/holvant/me/cards/${encodeURIComponent(of.id)}/design`;
    await busy(() => retry(() => api(path, { method: 'PUT', body, signal: soonHeard() }), { waits: AGAIN_AFTER }));
    of.design = wanted;
    said = 'Saved. Your bank shows it now.';
    tellOnce('zunt-bank-cards', { card: of.id });
  } catch (failure) {
    said = (failure as Error).message;
  }
  isSaving = false;
  draw();
}

function choices(of: SuiteCard): HTMLElement {
  const looks = Object.entries(CARD_DESIGNS).map(([key, label]) =>
    h(
      'label',
      { dataset: { key: `${of.id} ${key}` } },
      h('input', {
        ...{ type: 'radio', name: 'design', value: key, checked: key === of.design },
        onchange() {
          design = key;
          said = '';
          draw();
        },
      }),
      plainFace({ ...of, design: key }),
      label,
    ),
  );
  return h('fieldset', { class: 'suite-designs', disabled: isSaving }, h('legend', {}, 'Design'), looks);
}

const nameOf = ({ kind, last4, account }: SuiteCard): string => `${cardLabel(kind) ?? kind} •••• ${last4} · ${account}`;

function draw(): void {
  if (!card) {
    const way = h('a', { class: 'button primary', href: '/marketplace/hall/holvant/bank' }, 'To your bank');
    fill($('#suite'), h('div', { class: 'state' }, h('p', {}, 'You have no card yet. Order one in your bank, then design it here.'), way));
    return;
  }
  const shown = card;
  const options = cards.map((one) => h('option', { value: one.id, selected: one === shown }, nameOf(one)));
  const pick = ({ currentTarget }: Event): void =>
    choose(cards.find(({ id }) => id === (currentTarget as HTMLSelectElement).value) ?? shown);
  fill(
    $('#suite'),
    h('div', { class: 'suite-stage' }, plainFace({ ...shown, design })),
    h(
      'div',
      { class: 'suite-side' },
      h('label', { class: 'field' }, 'Card', h('select', { disabled: isSaving, onchange: pick }, options)),
      choices(shown),
      h(
        'button',
        { class: 'button primary', type: 'button', disabled: isSaving || design === shown.design, onclick: () => void save(shown) },
        isSaving ? 'Saving…' : 'Save',
      ),
      h('p', { class: 'quiet', role: 'status' }, said),
    ),
  );
}

installWindows();
showTitleBar();
followSignOut();
$('#back').hidden = window !== window.top;
// In the main page's window for cards nothing else closes it.
const isInCardWindow = window !== window.top && !!window.frameElement?.closest('#cardWindowBody');
$('#close').hidden = !isInCardWindow;
$('#close').addEventListener('click', () => window.parent.postMessage({ source: 'zunt-cards', type: 'close' }, location.origin));

draw();
// Somebody came from their mailbox: its business card comes first, and the bank's cards are a press away.
if (maker && !asked) {
  $('#business').append(...businessCardMaker(maker));
  const choose = (kind: string): void => {
    $('#business').hidden = kind !== 'business';
    $('#suite').hidden = kind !== 'bank';
    for (const button of $('#kinds').querySelectorAll('button')) button.ariaPressed = String(button.value === kind);
  };
  for (const button of $('#kinds').querySelectorAll('button')) button.addEventListener('click', () => choose(button.value));
  $('#kinds').hidden = false;
  choose('business');
}
