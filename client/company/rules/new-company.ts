// A form that makes a company in the register, or an application for one.
import { newId } from '#page/rules/new-id.ts';

export interface Made {
  /** Of the form that made it. */
  requestId?: string;
  data: { issuer?: string };
}

/** A company's name without the PLC at its end. */
export const plcName = (issuer = ''): string => issuer.trim().replace(/(?<!\s)\s+plc\.?$/i, '');

/**
 * The form's request id for what it says now. Until the register has answered it keeps the one `before`, so that it makes one company,
 * however often it is changed and sent. Whoever sees that company in the list by then, and writes another name, means another company.
 */
export function requestOf(before: string, issuer: string | undefined, made: readonly Made[] = []): string {
  const own = made.find(({ requestId }) => requestId === before);
  return before && (!own || plcName(own.data.issuer) === plcName(issuer)) ? before : newId();
}
