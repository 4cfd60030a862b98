// What the register and the card payment provider answer while fees are paid by card.

/** The provider's secret of one payment, and its public key. Neither is kept. */
export interface PaymentStart {
  clientSecret: string;
  publishableKey: string;
}

/** What the provider says of a card. */
export interface CardAnswer {
  /** Why it is not accepted. */
  error?: string;
  /** The cardholder has to say yes on a page of the card's bank. */
  asks?: boolean;
}
