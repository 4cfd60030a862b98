export interface CompanyServices {
  /** Shows the company panel of the address book, with the register as it is now; shows its own failure. */
  openCompanyPanel(): Promise<void>;
  closeCompanyPanel(): void;
}

declare module '#page/services.ts' {
  interface Services {
    company: CompanyServices;
  }
}
