/** Draws its settings into `root`; its buttons get the class given. */
export interface SettingsBridge {
  mount(root: HTMLElement, options: { buttonClass: string }): Promise<void>;
}

declare global {
  interface Window {
    /** Second step, passkeys and backup codes. */
    zuntSecurity?: SettingsBridge & { workstations?(control: HTMLElement, eligible: boolean): Promise<void> };
    zuntPasswords?: SettingsBridge;
  }
}

export interface IdentityServices {
  /** Shows the identity panel of the address book; shows its own failure. */
  openKycPanel(): Promise<void>;
  closeKycPanel?(): void;
}

export interface AccountServices {
  /** Shows in a row of the markup who is signed in, with the way out. */
  showAccount(row: HTMLElement): Promise<void>;
}

declare module '#page/services.ts' {
  interface Services {
    account: AccountServices;
    identity: IdentityServices;
  }
}
