// The example provider's script, with the calls that pages make of a provider of card payments. The card is typed into a frame of its own.
import type { Stripe } from '#company-register/card-provider.ts';
import type { CardAnswer } from '#company-register/rules/card-payment.ts';

const frames = new WeakMap<object, { frame: HTMLIFrameElement; secret: string }>();

const provider: Stripe = () => ({
  elements({ clientSecret }) {
    const frame = document.createElement('iframe');
    const elements = {
      create: () => ({
        on: (_ready: string, tell: () => void) => frame.addEventListener('load', tell),
        focus: () => frame.contentDocument!.querySelector('input')!.focus(),
        mount(place: HTMLElement): void {
          Object.assign(frame, { title: 'Card', src: `/example-card-payment?${new URLSearchParams({ secret: clientSecret })}` });
          Object.assign(frame.style, { display: 'block', width: '100%', height: '170px', border: '0' });
          frames.set(elements, { frame, secret: clientSecret });
          place.replaceChildren(frame);
        },
      }),
    };
    return elements;
  },
  async confirmPayment({ elements, confirmParams }) {
    const { frame, secret } = frames.get(elements)!;
    const answer = await new Promise<CardAnswer>((resolve) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }: MessageEvent<CardAnswer>) => resolve(data);
      frame.contentWindow!.postMessage('pay', location.origin, [port2]);
    });
    if (answer.error) return { error: { message: answer.error } };
    if (!answer.asks) return {};
    const { pathname, search } = new URL(confirmParams.return_url);
    location.assign(`/example-card-payment?${new URLSearchParams({ secret, back: pathname + search })}`);
    // The page is on its way out.
    return new Promise(() => {});
  },
});

window.Stripe = provider;
