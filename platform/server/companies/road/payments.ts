// Card payments of the fees. The provider is an example that lives here too: it takes the card in a field of its own, can refuse it, be
// slow, or ask the cardholder back. The register believes only what the provider says, never what the page says.
import { randomBytes } from 'node:crypto';
import type { CompanyApplication } from '#company/rules/records.ts';
import type { CardAnswer, PaymentStart } from '#company-register/rules/card-payment.ts';
import { type Database, inOneStep, row, run } from '../../base/data/database.ts';
import { refuse } from '../../base/refusal.ts';
import { changeApplication, statusOf } from './applications.ts';
import { dueNow } from './fees.ts';

export const paymentTables = [
  `create table card_payments (
     secret text primary key, application text not null references company_applications on delete cascade, amount text not null,
     status text not null default 'open' check (status in ('open', 'asking', 'taken', 'closed')), settles_at integer);
   create index card_payments_of_application on card_payments (application);`,
];

const PUBLISHABLE_KEY = 'pk_example';

interface Payment {
  secret: string;
  application: string;
  amount: string;
  /** `taken`: the card was accepted, and the money is there from `settles_at` on. */
  status: 'open' | 'asking' | 'taken' | 'closed';
  settles_at: number | null;
}

const takenFor = (database: Database, application: string): Payment | undefined =>
  row(database, `select * from card_payments where application = ? and status = 'taken'`, application);

/** Begins the one payment of an application, or goes on with it. Nothing when none is to be made. */
export function startPayment(database: Database, application: CompanyApplication): PaymentStart | undefined {
  const { id, status } = application;
  if (status === 'applied') refuse(409, 'Save the shares and owners first');
  if (status !== 'saved' || takenFor(database, id)) return undefined;
  const amount = dueNow();
  run(database, `update card_payments set status = 'closed' where application = ? and amount <> ?`, id, amount);
  const open = row<Payment>(database, `select * from card_payments where application = ? and status in ('open', 'asking')`, id);
  const secret = open?.secret ?? randomBytes(24).toString('base64url');
  if (!open) run(database, 'insert into card_payments (secret, application, amount) values (?, ?, ?)', secret, id, amount);
  if (!application.paying) changeApplication(database, application, { paying: true });
  return { clientSecret: secret, publishableKey: PUBLISHABLE_KEY };
}

/** Asks the provider, and takes an application whose fees have arrived further. */
export function checkPayment(database: Database, application: CompanyApplication, now = Date.now()): void {
  const payment = takenFor(database, application.id);
  // Fees that came by transfer are only written down here.
  if (application.status === 'paid' && application.email.held) changeApplication(database, application, {});
  if (application.status !== 'saved' || !payment || payment.settles_at! > now) return;
  changeApplication(database, application, {
    status: 'paid',
    paying: false,
    paid: { amount: payment.amount, at: new Date(payment.settles_at!).toISOString() },
  });
}

const SLOW = 4000;
const digitsOf = (number: string): string => number.replace(/\D/g, '');

/** What the provider's field sends. A payment that was taken is not taken again, however often its card comes. */
export function takeCard(database: Database, secret: string, number: string, isConfirmed = false): CardAnswer {
  return inOneStep(database, (): CardAnswer => {
    const payment = row<Payment>(database, 'select * from card_payments where secret = ?', secret);
    if (!payment) refuse(404, 'This payment is not known');
    if (payment.status === 'taken') return {};
    // A transfer may have come in while the card was being typed.
    if (payment.status === 'closed' || statusOf(database, payment.application) !== 'saved')
      return { error: 'These fees are no longer due' };
    const digits = digitsOf(number);
    const set = (status: Payment['status'], after = 0): void =>
      void run(database, 'update card_payments set status = ?, settles_at = ? where secret = ?', status, Date.now() + after, secret);
    if (isConfirmed) {
      if (payment.status !== 'asking') refuse(409, 'This payment asks for nothing');
      set('taken');
      return {};
    }
    if (!/^\d{16}$/.test(digits)) return { error: 'Write the 16 digits of the card' };
    if (digits.endsWith('0002')) return { error: 'The card was declined' };
    if (digits.endsWith('3220')) {
      set('asking');
      return { asks: true };
    }
    set('taken', digits.endsWith('0077') ? SLOW : 0);
    return {};
  });
}

export const amountOf = (database: Database, secret: string): string | undefined =>
  row<Payment>(database, 'select * from card_payments where secret = ?', secret)?.amount;
