export interface MembershipServices {
  /** Shows in the address book in which building a member's shop stands, and with which plan. */
  openShopMembership(): Promise<void>;
}

declare module '#page/services.ts' {
  interface Services {
    memberships: MembershipServices;
  }
}
