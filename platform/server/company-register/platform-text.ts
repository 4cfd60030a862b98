// What ZUNT Land says of itself beside the crew of its companies.
import type { PlatformDescription } from '#company-register/rules/page-config.ts';

export const PLATFORM: PlatformDescription = {
  kicker: 'The place where companies begin',
  lead: 'A company needs people with an idea, an address, a bank, books that balance and somebody who buys its shares.',
  title: 'ZUNT Land',
  subtitle: 'One sign-in from the first thought to the first trade',
  claim: 'Bring the project. The rest is here.',
  vision: {
    heading: 'The vision',
    lead: 'Founding a company should take an afternoon and cost what an afternoon costs.',
    text: [
      'Most ideas never become companies, because the way there is long and every door on it has another key. Here the doors stand in one street.',
      'The register, the bank, the law firm and the exchange work from the same papers, so nothing is typed twice and nothing is lost between two offices.',
    ],
    highlight: 'You decide. The robots prepare, check and remind.',
    more: ['Every officer of a company’s board is a robot with one field of work, and every robot has a person who owns what it does.'],
    statement: 'Work that can be checked can be trusted.',
  },
  ecosystems: [
    {
      number: '01',
      name: 'The office',
      lead: 'Where a company speaks and writes.',
      text: ['Mail, calls, letters and files under the company’s own address, from its first day.'],
      solutions: [
        { number: '1', name: 'An address', text: ['The company’s new email arrives beside yours, and its letters carry its name.'] },
        { number: '2', name: 'An archive', text: ['What was signed, sent and received stays together, and is found again.'] },
      ],
    },
    {
      number: '02',
      name: 'The money',
      lead: 'Where a company keeps its books.',
      text: ['An account, cards and double-entry books that close every month.'],
      solutions: [
        { number: '3', name: 'The bank', text: ['Payments are booked as they happen.'], highlight: 'Nobody carries receipts home.' },
        { number: '4', name: 'The audit', text: ['Three auditors look at every month, each from another side.'] },
      ],
    },
    {
      number: '03',
      name: 'The market',
      lead: 'Where a company finds its owners.',
      text: ['Shares with certificates, a listing that counsel has read, and a market that is open to everybody.'],
      solutions: [{ number: '5', name: 'The exchange', text: ['Once the company is complete, its shares are traded here.'] }],
      close: 'Three places, one company.',
    },
  ],
  master: {
    heading: 'The whole way',
    lead: 'Five steps lead from an idea to a company.',
    journey: ['Apply for the company', 'Give it an address', 'Name its owners', 'Pay the fees', 'Form it'],
    text: ['Each step is kept while you type it. You can stop anywhere and go on tomorrow, on another device.'],
  },
  philosophy: {
    heading: 'What we hold to',
    lines: ['Say what a thing costs before it is done.', 'Never let a machine decide alone.', 'Keep every word that somebody has typed.'],
  },
  closing: 'keeps the street lit.',
};
