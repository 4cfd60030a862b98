// Small changes of a stock certificate's design, asked for in words. What a language model would draw is done here for frames and paper.
import type { CompanyApplication } from '#company/rules/records.ts';
import { type Database, row, run } from '../base/data/database.ts';
import { refuse } from '../base/refusal.ts';
import { changeApplication } from '../companies/road/applications.ts';
import { type Look, mixed } from './artwork/paper.ts';
import { designLook } from './artwork/routes.ts';

export const designerTables = [
  'create table certificate_looks (application text primary key references company_applications on delete cascade, looks text not null);',
];

const INKS: Record<string, string> = {
  navy: '#14284f',
  blue: '#1d4a86',
  teal: '#0f5a5c',
  green: '#1c5a35',
  olive: '#54591f',
  gold: '#7c5a10',
  bronze: '#70451d',
  brown: '#54331e',
  orange: '#994812',
  red: '#8c1a22',
  wine: '#7a1528',
  burgundy: '#641226',
  pink: '#93375f',
  purple: '#4c2566',
  violet: '#4c2566',
  grey: '#474c55',
  gray: '#474c55',
  silver: '#5d6570',
  black: '#1d1f24',
};
const PAPERS: Record<string, [towards: string, share: number]> = {
  warm: ['#f3d9a8', 0.28],
  cream: ['#f5e3b8', 0.4],
  yellow: ['#f6e48c', 0.35],
  cool: ['#c9dcf2', 0.32],
  blue: ['#bcd3f0', 0.35],
  green: ['#cbe6cf', 0.35],
  pink: ['#f5d0d8', 0.35],
  grey: ['#d9dbdf', 0.4],
  gray: ['#d9dbdf', 0.4],
  dark: ['#a5977c', 0.16],
  light: ['#ffffff', 0.6],
  bright: ['#ffffff', 0.6],
  white: ['#ffffff', 0.9],
};

/** The design as it was asked for; nothing when the words name no change that can be made. */
export function changedLook(look: Look, words: string): Look | undefined {
  let changed: Look | undefined;
  for (const part of words.toLowerCase().split(/[,;.]|\band\b/)) {
    const found = <Value>(known: Record<string, Value>): Value | undefined =>
      Object.entries(known).find(([word]) => new RegExp(`\\b${word}(?:er|ish)?\\b`).test(part))?.[1];
    const now = changed ?? look;
    if (/paper|background/.test(part)) {
      const tone = found(PAPERS);
      if (tone) changed = { ...now, paper: mixed(now.paper, tone[0], tone[1] / 3), shade: mixed(now.shade, ...tone) };
      continue;
    }
    const ink = found(INKS);
    if (ink) changed = /accent|second|gold line/.test(part) ? { ...now, second: mixed(ink, '#ffffff', 0.3) } : { ...now, ink };
    else if (/\bdark/.test(part)) changed = { ...now, ink: mixed(now.ink, '#000000', 0.3) };
    else if (/\b(?:light|pale)/.test(part)) changed = { ...now, ink: mixed(now.ink, '#ffffff', 0.2) };
  }
  return changed;
}

/** The looks of the applicant's own copy, the newest last. */
function looksOf(database: Database, { id, designer }: CompanyApplication): Look[] {
  const kept = designer.own && row<{ looks: string }>(database, 'select looks from certificate_looks where application = ?', id);
  return kept ? (JSON.parse(kept.looks) as Look[]) : [];
}
export const lookOf = (database: Database, application: CompanyApplication): Look =>
  looksOf(database, application).at(-1) ?? designLook(application.design);

function keep(database: Database, application: CompanyApplication, looks: Look[], left: number): void {
  run(database, 'insert or replace into certificate_looks values (?, ?)', application.id, JSON.stringify(looks));
  changeApplication(database, application, { designer: { own: looks.length > 0, left } });
}

function changeable(application: CompanyApplication): CompanyApplication {
  if (application.acceptedAt) refuse(409, 'The registration is accepted. Its certificates keep their design.');
  return application;
}

export function changeDesign(database: Database, given: CompanyApplication, words: string): void {
  const application = changeable(given);
  const { left } = application.designer;
  if (!words.trim()) refuse(400, 'Write the change you would like');
  if (left < 1) refuse(409, 'All 10 changes are used');
  const look =
    changedLook(lookOf(database, application), words) ??
    refuse(422, 'Name a colour for the frame or the paper, such as “navy frame, warmer paper”. No change was used.');
  keep(database, application, [...looksOf(database, application), look], left - 1);
}

export const undoDesign = (database: Database, application: CompanyApplication): void =>
  keep(database, changeable(application), looksOf(database, application).slice(0, -1), application.designer.left);
export const originalDesign = (database: Database, application: CompanyApplication): void =>
  keep(database, changeable(application), [], application.designer.left);
