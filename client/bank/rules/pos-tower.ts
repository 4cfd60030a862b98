// The checkout's own records, as its administration shows them.

export interface GatewayStatus {
  open: boolean;
  productionReady?: boolean;
  externalRoutes: string;
}

export const CHECKOUT_SERVICES = ['stripe', 'wire', 'ip', 'crypto'] as const;
export type CheckoutService = (typeof CHECKOUT_SERVICES)[number];

export interface TowerPayment {
  at: string;
  tower: string;
  member: string;
  way: string;
  operation: string;
  reference: string;
  amount: string;
  result: string;
}

export interface PosTower {
  tower: string;
  open: boolean;
  canManageCheckout: boolean;
  services: Record<CheckoutService, boolean>;
  payments: TowerPayment[];
}

export interface ReceivingCurrency {
  symbol: string;
  enabled: boolean;
  routes: { network: string; address: string; enabled: boolean }[];
}

export interface CryptoReceivingConfig {
  currencies: ReceivingCurrency[];
  catalogue: { symbol: string; name: string }[];
  networks: string[];
}

export interface CheckoutIpRequest {
  id: string;
  at: string;
  reference: string;
  orderId?: string;
  contactName?: string;
  contactEmail?: string;
  items: { productName?: string; productSlug: string; quantity: number }[];
  amount?: string;
  currency?: string;
  bankName?: string;
  ip?: string;
  authorized?: string;
  documents: { name: string }[];
  status?: string;
}

/** A destination that a member saved at the terminal. */
export interface PosRegisterEntry {
  id: string;
  kind: 'bank' | 'card' | 'contract';
  name: string;
  currency: string;
  iban?: string;
  bic?: string;
  token?: string;
  last4?: string;
  symbol?: string;
  network?: string;
  contract?: string;
  status?: string;
}
