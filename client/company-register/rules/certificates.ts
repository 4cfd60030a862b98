// What stands on the register's certificates.

/** The designs of stock certificates that an applicant can choose from. */
export const STOCK_DESIGNS = ['wine', 'sea', 'gold', 'slate'] as const;

/** All texts are ready to be shown. */
export interface CertificateSet {
  company: {
    name: string;
    legalForm: string;
    jurisdiction: string;
    registerNumber: string;
    folio: string;
    shares: string;
    nominal: string;
    capital: string;
    isin: string;
    cusip: string;
    lei: string;
    sector: string;
    director: string;
    secretary: string;
  };
  /** The first of them, or those that were asked for. */
  certificates: StockCertificate[];
  count: number;
  /** In the design that was chosen for the company. */
  paper: StockPaper;
}

/** Addresses of pictures. */
export interface StockPaper {
  stockFront: string;
  stockReverse: string;
  /** The colour of what is written largest, where the address does not tell it. */
  ink?: string;
}

export interface StockCertificate {
  serial: string;
  holder: string;
  shares: string;
  ownership: string;
  issued: string;
  /** The address of a picture that tells the same to a camera; empty for none. */
  qr: string;
}

export interface GreenCertificate {
  certificate: { number: string; issuedAt: string; validUntil: string; qr: string };
  data: { country: string; company: string; project: string; sector: string; framework: string };
  /** The kinds as which it qualified, as they are shown. */
  kinds: string[];
}

/** Names a shareholder's certificate: by its number once it has one, until then by the place among the owners. */
export const stockKey = ({ place }: { place?: number }, at: number): string => `stock-${place ? place - 1 : at}`;
