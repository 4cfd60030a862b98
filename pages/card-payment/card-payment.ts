// The example provider's own page: in a frame it is the field for a card, by itself the question of the card's bank.
import type { CardAnswer } from '#company-register/rules/card-payment.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { tellOfCuts } from '#ui/say-at-field.ts';
import { guardPresses } from '#windows/keyboard/press-guard.ts';

guardPresses();
tellOfCuts();

const $ = pageFinder<PageIds['card-payment']>();
const secret = new URLSearchParams(location.search).get('secret') ?? '';
const { back = '' } = document.body.dataset;

const send = (more: { number?: string; confirmed?: boolean }): Promise<CardAnswer> =>
  askServer<CardAnswer>('/example-card-payment', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ secret, ...more }),
  });

$('#card').hidden = !!back;
$('#ask').hidden = !back;
$('#no').href = back;
const frame = window.frameElement as HTMLElement | null;
if (frame && !back) {
  new ResizeObserver(() => {
    frame.style.height = `${$('#card').offsetHeight}px`;
  }).observe($('#card'));
}
$('#card').addEventListener('submit', (event) => event.preventDefault());
$('#ask').addEventListener('submit', (event) => {
  event.preventDefault();
  send({ confirmed: true }).then(
    () => location.assign(back),
    (failure: Error) => {
      $('#refused').textContent = failure.message;
    },
  );
});
// The script in the page around asks for the payment, and gets its answer through the port that it sends along.
addEventListener('message', ({ origin, ports: [port] }) => {
  if (origin !== location.origin || !port) return;
  send({ number: $('#number').value }).then(
    (answer) => port.postMessage(answer),
    (failure: Error) => port.postMessage({ error: failure.message } satisfies CardAnswer),
  );
});
