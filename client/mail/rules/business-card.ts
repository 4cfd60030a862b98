/** What stands on a business card, and in which colours. */
export interface BusinessCardLook {
  name: string;
  lines: string[];
  foot: string;
  ink: string;
  ground: string;
  accent: string;
}
