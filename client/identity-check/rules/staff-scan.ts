import type { BioOptions } from './bio.ts';

/** What the confirmation of a workstation's sign-in begins with. */
export type StaffScanOptions = Pick<BioOptions, 'options' | 'actions' | 'token'>;
