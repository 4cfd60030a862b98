export interface BondTeamMember {
  profileId: string;
  name: string;
  email: string;
  access: boolean;
  /** It was taken away. */
  blocked: boolean;
}

interface VendorPlan {
  id: string;
  name: string;
  period: 'month' | 'year';
  price: string;
  active: boolean;
  paidUntil: string;
  features: string[];
}
export interface Vendor {
  id: string;
  status: string;
  number: string;
  name: string;
  /** The building's key. */
  building: string;
  /** Its shop cannot move. */
  ownShop: boolean;
  plan: VendorPlan | null;
}
/** Somebody who registered as a vendor and has not confirmed their address yet. */
export interface VendorApplication {
  name: string;
  buildingName: string;
  planName: string;
  period: 'month' | 'year';
}
export interface VendorMembership {
  vendors: Vendor[];
  applications: VendorApplication[];
  buildings: [key: string, name: string][];
  plans?: { id: string; name: string }[];
}
