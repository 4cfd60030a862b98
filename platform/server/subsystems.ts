import { apps } from './apps/routes.ts';
import { backgrounds } from './backgrounds/routes.ts';
import { bankCards } from './bank/cards/routes.ts';
import { checkout } from './bank/checkout/routes.ts';
import { pos } from './bank/pos/routes.ts';
import { bank } from './bank/routes.ts';
import { bankSponsor } from './bank/sponsor/routes.ts';
import { bankTreasury } from './bank/treasury/routes.ts';
import type { Subsystem } from './base/platform.ts';
import { bond } from './bond/routes.ts';
import { businessCards } from './business-cards/routes.ts';
import { calls } from './calls/routes.ts';
import { chatIxo } from './chat-ixo/routes.ts';
import { city } from './city/routes.ts';
import { companies } from './companies/routes.ts';
import { companyRegister } from './company-register/routes.ts';
import { composer } from './composer/routes.ts';
import { cloudBooks } from './contacts/cloud-books.ts';
import { ownPictures } from './contacts/member-faces.ts';
import { contacts } from './contacts/routes.ts';
import { cryptoAccounts } from './crypto/routes.ts';
import { exchange } from './exchange/routes.ts';
import { files } from './files/routes.ts';
import { greenCertificates } from './green-certificates/routes.ts';
import { accountDeletion } from './identity/account-deletion.ts';
import { bankDesk } from './identity/bank-desk.ts';
import { identity } from './identity/identity.ts';
import { memberPasswords } from './identity/member-passwords.ts';
import { passwordSettings } from './identity/password-settings.ts';
import { secondStep } from './identity/second-step.ts';
import { securitySettings } from './identity/security-settings.ts';
import { workstations } from './identity/workstations.ts';
import { identityCheck } from './identity-check/routes.ts';
import { ixo } from './ixo/routes.ts';
import { letters } from './letters/routes.ts';
import { linkedMail } from './mail/linked-addresses.ts';
import { mailboxLooks } from './mail/own-looks.ts';
import { mail } from './mail/routes.ts';
import { messageAlerts } from './message-alerts/routes.ts';
import { messenger } from './messenger/routes.ts';
import { office } from './office/routes.ts';
import { places } from './places/routes.ts';
import { press } from './press/routes.ts';
import { registration } from './provisioning/registration.ts';
import { provisioning } from './provisioning/routes.ts';
import { search } from './search/routes.ts';
import { shell } from './shell/routes.ts';
import { shops } from './shops/routes.ts';
import { showcase } from './showcase/routes.ts';
import { stickers } from './stickers/routes.ts';
import { vendorPlaces } from './vendors/vendors.ts';
import { writingAids } from './writing-aids/routes.ts';

/** In the order in which their example data builds on each other. */
export const subsystems: readonly Subsystem[] = [
  identity,
  secondStep,
  securitySettings,
  passwordSettings,
  memberPasswords,
  identityCheck,
  shell,
  city,
  mail,
  mailboxLooks,
  linkedMail,
  // Before the document store, whose list it asks for the letters that wait for a signature.
  letters,
  accountDeletion,
  businessCards,
  messageAlerts,
  files,
  composer,
  contacts,
  ownPictures,
  cloudBooks,
  registration,
  provisioning,
  stickers,
  messenger,
  backgrounds,
  calls,
  office,
  apps,
  bank,
  bankCards,
  bankTreasury,
  bankSponsor,
  pos,
  checkout,
  exchange,
  companies,
  press,
  shops,
  showcase,
  companyRegister,
  bond,
  greenCertificates,
  vendorPlaces,
  cryptoAccounts,
  ixo,
  chatIxo,
  writingAids,
  search,
  places,
  workstations,
  bankDesk,
];
