// The first two steps of the company road, in one form: who applies, for which company, and its new email.
import { APPLICATION_KEYS } from '#company/rules/application-fields.ts';
import type { CorporateState } from '#company/rules/records.ts';
import { countryCode } from '#contacts/rules/country-choice.ts';
import { announce } from '#page/drawing/announce.ts';
import { closedMeanwhile, closing } from '#page/forms/closed-meanwhile.ts';
import { afterChoice } from '#ui/after-choice.ts';
import { beginIn } from '#ui/begin-in.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { api, change } from './api.ts';
import { cardPicker } from './card-picker.ts';
import { chosenDesign } from './certificates/designs.ts';
import { incubator, roadSetup } from './contacts.ts';
import { field, formOf, grid } from './fields.ts';
import { controlNamed, put, valuesOf } from './form-values.ts';
import { keptRequest } from './kept-fields.ts';
import { APPLY, corporate, openNext, page, reading } from './page.ts';
import { act, failed, lineOf, loading, note } from './parts.ts';
import { roadBar } from './road-bar.ts';
import { type IncubatorCard, OWN_CARD, phoneOf } from './rules/cards.ts';
import { APPLICANT, fieldsOf, type RoadSetup } from './rules/road.ts';
import { sheet, sheets } from './sheets.ts';

/** The company has an address already. */
const HAS = 'has';
const EXAMPLE_DOMAIN = 'company.example';

export function applicationBox(register: CorporateState): HTMLElement {
  const { name, postalCode, city, countryName } = register.formation.zone;
  const example = reading() ? page.config.demo.plc : undefined;
  const [setupRead, cardsRead] = example ? [] : [roadSetup.now(), incubator.now()];
  const setup = example ? { domains: [EXAMPLE_DOMAIN], own: [example.applicant.email] } : setupRead?.answer;
  const cards = cardsRead?.answer?.contacts ?? (cardsRead?.error ? [] : undefined);
  const isReady = setup && (example || cards);
  const again = (): void => {
    if (setupRead?.error) roadSetup.again();
    if (cardsRead?.error) incubator.again();
  };
  const unread = !!(setupRead?.error || cardsRead?.error);
  return lasting(`application ${page.state.open.plc || 'new'}`, [setupRead?.answer, cardsRead?.answer, unread, reading()], () => ({
    node: h(
      'section',
      { class: 'panel xr-box' },
      h('header', {}, h('h2', {}, 'Apply for a company')),
      roadBar(),
      h('p', { class: 'xr-note xr-zone' }, `${name} · ${postalCode} ${city}, ${countryName}`),
      unread && failed('Your Vadozud Evereravo and your addresses could not be read.', again),
      isReady ? applicationForm(register, setup, cards) : !unread && loading(),
    ),
  }));
}

function applicationForm(register: CorporateState, setup: RoadSetup, cards: readonly IncubatorCard[] | undefined): HTMLElement[] {
  const example = reading() ? page.config.demo.plc : undefined;
  const companyFields = fieldsOf(register.sections, APPLICATION_KEYS);
  const own = cards?.find(({ id }) => id === OWN_CARD);
  const values: Record<string, string> = {
    ...{ legalForm: 'Public limited company (PLC)', ...example?.data },
    // What the form begins with is nobody's draft: two windows that only show it have nothing to save.
    ...(own && applicantValues(own)),
    ...(example && applicantValues({ ...example.applicant, address: '', organization: '', id: '' })),
  };
  const drawn = (keys: readonly string[], fields = companyFields): HTMLElement =>
    grid(fields.filter(({ key }) => keys.includes(key)).map((definition) => field(definition, values[definition.key])));

  const yourEmail = h(
    'select',
    { name: 'applicantEmail', 'aria-label': 'Your email', 'aria-required': 'true' },
    setup.own.map((address) => h('option', { value: address }, address)),
  );
  const email = companyEmail(setup.domains, example?.companyEmail.split('@')[0]);
  const form = formOf('xr-form');

  const fillApplicant = (card: IncubatorCard): void => {
    for (const [key, value] of Object.entries(applicantValues(card))) put(controlNamed(form, key), value);
    const known = [...yourEmail.options].find(({ value }) => value === card.email.toLowerCase());
    if (known) put(yourEmail, known.value);
  };
  const fillCompany = (card: IncubatorCard): void => {
    put(controlNamed(form, 'issuer'), card.organization || card.name);
    // One without an address doesn't keep that of the card that was chosen before it.
    const { address } = email.value();
    if (card.email || (address && cards?.some((other) => other.email === address))) email.take(card.email);
  };
  form.append(
    sheets(
      sheet(
        'Applicant',
        cards && cardPicker(cards, 'Your Vadozud Evereravo', fillApplicant),
        drawn(
          APPLICANT.map(({ key }) => key),
          [...APPLICANT],
        ),
      ),
      sheet(
        'Company',
        cards &&
          cardPicker(
            cards.filter(({ id }) => id !== OWN_CARD),
            'The company from your Vadozud Evereravo',
            fillCompany,
          ),
        drawn(['issuer', 'issuerShort', 'legalForm']),
      ),
      sheet('Industry sector', drawn(['isic'])),
      sheet('Project', drawn(['description'])),
    ),
    h(
      'div',
      { class: 'xr-emails' },
      h('label', { class: 'field' }, 'Your email', yourEmail),
      h(
        'div',
        { class: 'field', role: 'group', 'aria-label': 'The company’s new email' },
        h('span', {}, 'The company’s new email'),
        email.element,
      ),
    ),
  );
  const request = keptRequest();
  form.append(request.field);
  const before = page.state.open.plc ?? '';
  const step = `application ${before}`;
  const line = lineOf(step);
  const send = act('Send the application', 'primary', line, async () => {
    const applicant = valuesOf(form, APPLICANT);
    const body = {
      applicant: {
        name: applicant.applicantName,
        email: yourEmail.value,
        street: applicant.applicantStreet,
        postalCode: applicant.applicantPostalCode,
        city: applicant.applicantCity,
        country: applicant.applicantCountry,
        phones: [applicant.applicantPhone, applicant.applicantPhone2].filter(Boolean).map((value) => ({ label: 'mobile', value })),
      },
      data: valuesOf(form, companyFields),
      companyEmail: email.value(),
      design: chosenDesign(),
    };
    const requestId = request.of(body.data.issuer, corporate()?.applications);
    await closedMeanwhile(
      () => step,
      () =>
        change(
          () => api<CorporateState>(APPLY, { ...body, requestId }),
          ({ open }) => {
            incubator.outdate();
            openNext('plc', before, open);
          },
        ),
    );
    // After the name of what has opened, which would take its place.
    announce('The application is sent.');
  });
  return [
    closing(step, form),
    note(
      'The company’s new email is made in your mailbox as the Vadozud Evereravo’s “+ Add account” makes it: the company’s mail arrives with yours. Or an address the company already has.',
    ),
    note('Sent: you and the company go into your Vadozud Evereravo, the company with its new email, and the company’s road opens here.'),
    closing(step, h('div', { class: 'xr-do' }, send)),
    line,
  ];
}

const applicantValues = (card: IncubatorCard): Record<string, string> => ({
  applicantName: card.name,
  applicantStreet: card.street,
  applicantPostalCode: card.postalCode,
  applicantCity: card.city,
  applicantCountry: countryCode(card.country, navigator.language || 'en'),
  applicantPhone: phoneOf(card, 0),
  applicantPhone2: phoneOf(card, 1),
});

/** A new address on one of the member's domains, or one that the company has already. */
function companyEmail(domains: readonly string[], begun = '') {
  const name = h('input', {
    class: 'input',
    name: 'companyEmailName',
    placeholder: 'info',
    'aria-label': 'The company’s email: the name',
    autocomplete: 'off',
    maxlength: 64,
    value: begun,
  });
  const domain = h(
    'select',
    { class: 'input', name: 'companyEmailDomain', 'aria-label': 'The company’s email: the domain' },
    domains.map((one) => h('option', { value: one }, `@${one}`)),
    h('option', { value: HAS }, 'An address it already has'),
  );
  const address = h('input', {
    class: 'input',
    type: 'email',
    name: 'companyEmailAddress',
    placeholder: 'office@company.example',
    'aria-label': 'The company’s email',
    autocomplete: 'off',
    maxlength: 254,
  });
  const show = (): void => {
    address.hidden = domain.value !== HAS;
    name.hidden = !address.hidden;
  };
  const element = h('div', { class: 'xr-pair' }, name, address, domain);
  const writeOn = afterChoice(domain, () => beginIn(element, 'input:not([hidden])'));
  domain.addEventListener('change', ({ isTrusted }) => {
    show();
    if (isTrusted) writeOn();
  });
  show();
  return {
    element,
    take(known: string): void {
      put(domain, known ? HAS : domain.options[0]!.value);
      put(address, known);
    },
    value: () => (domain.value === HAS ? { address: address.value.trim() } : { name: name.value.trim(), domain: domain.value }),
  };
}
