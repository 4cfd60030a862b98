// A year's statements, from what each account came to in each year. The journal itself is not read for them, however long it is.
import type { CompanyBooks, StatementRow } from '#company/rules/books.ts';
import { centsText } from '#company/rules/numbers.ts';
import { accountName, CHART, type Kind, kindOf, RETAINED } from './chart.ts';

/** All debits less all credits of an account in a year, in cents. */
export interface YearSum {
  year: number;
  account: string;
  balance: bigint;
}

type Statements = Pick<CompanyBooks, 'trialBalance' | 'profitAndLoss' | 'balanceSheet'>;

const total = (amounts: Iterable<bigint>): bigint => [...amounts].reduce((sum, amount) => sum + amount, 0n);

export function statementsOf(sums: readonly YearSum[], year: number, today: string): Statements {
  const asOf = today < `${year}-12-31` ? today : `${year}-12-31`;
  const balances = balancesAt(sums, year);
  const rowsOf = (kind: Kind): StatementRow[] =>
    CHART.filter(({ code }) => kindOf(code) === kind && balances.get(code)).map((account) => ({
      ...account,
      amount: centsText(kind === 'asset' || kind === 'expense' ? balances.get(account.code)! : -balances.get(account.code)!),
    }));
  const sumOf = (kind: Kind): bigint => total([...balances].filter(([code]) => kindOf(code) === kind).map(([, balance]) => balance));

  const result = -sumOf('income') - sumOf('expense');
  const assets = sumOf('asset');
  const equity = -sumOf('equity') + result;
  const liabilitiesAndEquity = equity - sumOf('liability');
  return {
    trialBalance: {
      asOf,
      rows: CHART.filter(({ code }) => balances.get(code)).map(({ code }) => ({
        code,
        name: accountName(code),
        ...sides(balances.get(code)!),
      })),
      debit: centsText(total([...balances.values()].filter((balance) => balance > 0n))),
      credit: centsText(-total([...balances.values()].filter((balance) => balance < 0n))),
    },
    profitAndLoss: {
      from: `${year}-01-01`,
      to: asOf,
      income: rowsOf('income'),
      expenses: rowsOf('expense'),
      totalIncome: centsText(-sumOf('income')),
      totalExpenses: centsText(sumOf('expense')),
      result: centsText(result),
    },
    balanceSheet: {
      asOf,
      balanced: assets === liabilitiesAndEquity,
      assets: rowsOf('asset'),
      liabilities: rowsOf('liability'),
      equity: [...rowsOf('equity'), ...(result ? [{ name: 'Result of the year', amount: centsText(result) }] : [])],
      totalAssets: centsText(assets),
      totalLiabilities: centsText(-sumOf('liability')),
      totalEquity: centsText(equity),
      totalLiabilitiesAndEquity: centsText(liabilitiesAndEquity),
    },
  };
}

const sides = (balance: bigint): { debit: string; credit: string } => ({
  debit: centsText(balance > 0n ? balance : 0n),
  credit: centsText(balance < 0n ? -balance : 0n),
});

/** What the accounts hold at the end of a year. Income and expenses begin at nothing each year, and leave their result to the equity. */
function balancesAt(sums: readonly YearSum[], year: number): Map<string, bigint> {
  const balances = new Map<string, bigint>();
  for (const { account, balance, year: booked } of sums) {
    if (booked > year) continue;
    const passed = booked < year && ['income', 'expense'].includes(kindOf(account));
    const code = passed ? RETAINED : account;
    balances.set(code, (balances.get(code) ?? 0n) + balance);
  }
  return balances;
}
