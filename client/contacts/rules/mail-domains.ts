// Domains that mailboxes may use, and which of them can take some now.

export interface DomainLight {
  ready: boolean;
  /** What is still to be done. */
  step: string;
}
export interface MailDomains {
  domains: string[];
  lights: Record<string, DomainLight>;
}

export const domainLight = (domain: string, lights: MailDomains['lights']): DomainLight =>
  (Object.hasOwn(lights, domain) && lights[domain]) || { ready: false, step: 'Not in Admin → Domains' };

/** Puts the preferred domains first, in their own order, and the others after them by name. */
export function compareContactDomains(preferred: readonly string[]): (one: string, other: string) => number {
  const place = (domain: string): number => (preferred.includes(domain) ? preferred.indexOf(domain) : preferred.length);
  return (one, other) => place(one) - place(other) || one.localeCompare(other);
}
