// The script of the provider of card payments. It draws its own field, so no card number passes through this page.
import { h } from '#ui/h.ts';
import { page } from './page.ts';

interface StripeField {
  mount(place: HTMLElement): void;
  on(event: 'ready', tell: () => void): void;
  /** Once it is ready. */
  focus(): void;
}

export interface StripeElements {
  create(kind: 'payment'): StripeField;
}

interface StripeClient {
  elements(options: { clientSecret: string }): StripeElements;
  confirmPayment(options: {
    elements: StripeElements;
    redirect: 'if_required';
    confirmParams: { return_url: string };
  }): Promise<{ error?: { message?: string } }>;
}

export type Stripe = (publishableKey: string) => StripeClient;

declare global {
  interface Window {
    Stripe?: Stripe;
  }
}

let loading: Promise<Stripe> | undefined;

/** Loads the script once for the page, and again after it was lost. */
export function loadStripe(): Promise<Stripe> {
  if (window.Stripe) return Promise.resolve(window.Stripe);
  loading ??= new Promise((resolve, reject) => {
    const fail = (words: string): void => {
      loading = undefined;
      script.remove();
      reject(new Error(words));
    };
    const script = h('script', {
      src: page.config.cardPayment,
      onload: () => (window.Stripe ? resolve(window.Stripe) : fail('The card payment did not load')),
      onerror: () => fail('The card payment did not load. Try again.'),
    });
    document.head.append(script);
  });
  return loading;
}
