// The legal details: who somebody is by law.
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { countryNames } from '#contacts/rules/country-choice.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { ownKey } from '#page/device/own-key.ts';
import { startDateParts } from '#page/forms/date-parts.ts';
import { sayAtField } from '#page/forms/say-at-field.ts';
import { isSame } from '#page/rules/record-changes.ts';
import { h } from '#ui/h.ts';
import { unfinished } from '#windows/closing/unfinished.ts';
import { $ } from './dom.ts';
import type { KycProfile, KycStatus } from './rules/kyc-status.ts';

/** What `isWrittenSaved` knows them by. */
export const LEGAL_DETAILS = 'legal details';

type Choices = readonly (readonly [value: string, label: string])[];

/** Fills a choice once. */
export function offer(select: HTMLSelectElement, first: string, choices: Choices): void {
  if (select.options.length > 0) return;
  select.append(...[['', first] as const, ...choices].map(([value, label]) => h('option', { value }, label)));
}

function kycCountries(): Choices {
  const nameOf = countryNames(navigator.language || 'en');
  return ZUVEDIZUZ_COUNTRIES.map(({ code }) => [code, nameOf(code)] as const).sort(([, one], [, other]) => one.localeCompare(other));
}

type Field = HTMLInputElement | HTMLSelectElement;

/** What each field showed last. Where somebody has written since, their words stay. */
const shown = new WeakMap<Field, string>();

export function showIn(field: Field, value: string): void {
  if (field.value !== (shown.get(field) ?? '')) return;
  field.value = value;
  shown.set(field, field.value);
}

const birth = (): [HTMLSelectElement, HTMLSelectElement, HTMLSelectElement] => [$('#kycBirthDay'), $('#kycBirthMonth'), $('#kycBirthYear')];

/** Empty until all three are chosen. */
function kycBirth(): string {
  const [day, month, year] = birth().map(({ value }) => value);
  return day && month && year ? `${year}-${month}-${day}` : '';
}

/** A date that was only begun would be kept as none: that is told at what is missing. */
export function saysHalfBirth(): boolean {
  const parts = birth();
  const missing = parts.find(({ value }) => !value);
  const isHalf = !!missing && parts.some(({ value }) => value);
  if (isHalf) sayAtField(missing, 'Choose day, month and year.');
  return isHalf;
}

function setKycBirth(date: string): void {
  const [, year = '', month = '', day = ''] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(date) ?? [];
  const selects = birth();
  // One date: whoever has begun to change it goes on.
  if (selects.some((select) => select.value !== (shown.get(select) ?? ''))) return;
  for (const [place, value] of [day, month, year].entries()) showIn(selects[place]!, value);
}

export function showProfile({ profile, state }: KycStatus): void {
  if ($('#kycBirthDay').options.length === 0) startDateParts(birth(), () => {});
  if ($('#kycNationality').options.length === 0) {
    const countries = kycCountries();
    for (const select of [$('#kycNationality'), $('#kycResidence')]) offer(select, 'Choose a country', countries);
  }
  const isLocked = state === 'operative' && !!profile?.legalName;
  // Words that were never saved would pass for what was verified.
  if (isLocked) for (const field of fields()) field.value = shown.get(field) ?? '';
  if (profile?.legalName) {
    showIn($('#kycLegalName'), profile.legalName);
    setKycBirth(profile.dateOfBirth);
    showIn($('#kycNationality'), profile.nationality);
    showIn($('#kycResidence'), profile.residenceCountry);
  }
  for (const field of fields()) field.disabled = isLocked;
  $('#kycProfileSave').disabled = isLocked;
  if (!isLocked) takeUp();
}

const fields = (): Field[] => [$('#kycLegalName'), ...birth(), $('#kycNationality'), $('#kycResidence')];
/** What the server had when the fields were filled. */
const savedWords = (): string[] => fields().map((field) => shown.get(field) ?? '');
const words = (): string[] => fields().map(({ value }) => value);

/** Whether something stands there that was not saved. */
export const isProfileChanged = (): boolean => !isSame(words(), savedWords());

const keptPlace = (): string => ownKey('zunt-legal-details:');
let isTakenUp = false;

/** What was not saved when the window closed, which asks nobody, stands in this tab's next one, unless others were saved meanwhile. */
function takeUp(): void {
  if (isTakenUp) return;
  isTakenUp = true;
  const kept: { over?: string[]; words: string[] } = JSON.parse(recallForTab(keptPlace()) ?? '{}');
  if (isSame(kept.over, savedWords()) && !isProfileChanged())
    for (const [place, field] of fields().entries()) field.value = kept.words[place]!;
  unfinished({
    keep: () => rememberForTab(keptPlace(), isProfileChanged() ? JSON.stringify({ over: savedWords(), words: words() }) : undefined),
    endsWithTab: isProfileChanged,
  });
}

/** What the form says. `saved` is called when the server has it: what was written since stays. */
export function writtenProfile(): { profile: KycProfile; saved(): void } {
  const written = fields().map((field) => [field, field.value] as const);
  return {
    profile: {
      legalName: $('#kycLegalName').value,
      dateOfBirth: kycBirth(),
      nationality: $('#kycNationality').value,
      residenceCountry: $('#kycResidence').value,
    },
    saved() {
      for (const [field, value] of written) shown.set(field, value);
    },
  };
}
