// Whoever looks after several shops goes from one to the other in the bar.
import { h } from '#ui/h.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { config } from '../config.ts';
import { $ } from '../dom.ts';
import { saved } from '../saving/saving.ts';

export function bindOtherShops(): void {
  const { seller, shops = [] } = config;
  const choice = $('#peShops');
  choice.hidden = shops.length < 2;
  choice.replaceChildren(...shops.map(({ id, name }) => h('option', { value: id, selected: id === seller.id }, name)));
  choice.addEventListener('change', async () => {
    const chosen = choice.value;
    // Until the other one is there, this is the shop on the screen.
    choice.value = seller.id;
    if ((await saved()) && (await mayLeave())) location.assign(`/marketplace/shop-editor/${encodeURIComponent(chosen)}`);
  });
}
