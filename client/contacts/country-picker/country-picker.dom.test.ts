import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '#ui/look.css';
import { h } from '#ui/h.ts';
import './install.ts';

const option = (value: string, text = value) => h('option', { value }, text);
const picker = (kind: string, ...options: HTMLOptionElement[]) => {
  const select = h('select', { dataset: { countryPicker: kind } }, ...options);
  document.body.append(h('label', {}, 'Home country ', select));
  return select;
};
const button = () => vi.waitUntil(() => document.querySelector<HTMLButtonElement>('.zunt-cp-button'));
const entries = () => [...document.querySelectorAll('.zunt-cp-panel.is-open .zunt-cp-item')].map((item) => item.textContent);

beforeEach(() => {
  document.body.replaceChildren();
  localStorage.clear();
  vi.restoreAllMocks();
});

test('a marked select becomes a button that follows it, whoever changes it', async () => {
  const select = picker('country', option('', 'Choose'), option('AT'), option('DE'));
  const shown = await button();
  expect(shown.textContent).toBe('Choose▾Home country: none chosen');
  select.value = 'AT';
  expect(shown.textContent).toBe('Austria▾Home country: Austria');
  select.disabled = true;
  await vi.waitUntil(() => shown.disabled);
});

test('a country is found, chosen by keyboard, told to the form and remembered', async () => {
  const select = picker('dial', option('AT'), option('DE'), option('ES'));
  const told: string[] = [];
  for (const type of ['input', 'change']) document.body.addEventListener(type, ({ target }) => target === select && told.push(type));
  await userEvent.click(await button());
  await userEvent.keyboard('+34{Enter}');
  expect([select.value, told, (await button()).textContent]).toEqual(['ES', ['input', 'change'], '+34▾Home country: Spain']);
  expect(document.activeElement).toBe(await button());
  expect(JSON.parse(localStorage.getItem('zunt-country-use')!)).toEqual({ ES: 1 });
  await userEvent.click(await button());
  expect(entries().slice(0, 3)).toEqual(['Spain+34', 'Austria+43', 'Germany+49']);
  await userEvent.keyboard('zz');
  expect(document.querySelector('.zunt-cp-none')?.textContent).toBe('No country found');
  await userEvent.keyboard('{Escape}');
  expect(entries()).toEqual([]);
  // Whoever comes by Tab writes on, as on a select.
  await userEvent.keyboard('ger{Enter}');
  expect([select.value, entries()]).toEqual(['DE', []]);
  await userEvent.keyboard('{ArrowDown}');
  expect(entries()).not.toEqual([]);
});

test('the lists close when the keyboard goes on', async () => {
  const select = picker('country', option('AT'), option('DE'));
  // The list would cover it.
  const next = h('input', { style: 'position: fixed; right: 0; bottom: 0' });
  document.body.append(next);
  await userEvent.click(await button());
  await userEvent.keyboard('{Tab}');
  expect([entries(), document.activeElement, select.value]).toEqual([[], next, 'AT']);
  // What was found is chosen, as on a select.
  (await button()).focus();
  await userEvent.keyboard('ger{Tab}');
  expect([entries(), document.activeElement, select.value]).toEqual([[], next, 'DE']);
  // By mouse a part of a name is none.
  for (const typed of ['austria', 'ger']) {
    (await button()).focus();
    await userEvent.keyboard(typed);
    await userEvent.click(next);
    expect([entries(), document.activeElement, select.value]).toEqual([[], next, 'AT']);
  }

  vi.spyOn(window, 'fetch').mockImplementation(async () =>
    Response.json({ places: [{ postalCode: '6800', city: 'Feldkirch', region: '' }] }),
  );
  const { postalCode, city, domicile } = addressForm();
  domicile!.value = 'AT';
  await vi.waitUntil(() => postalCode!.autocomplete === 'postal-code');
  await userEvent.fill(postalCode!, '6800');
  const places = await vi.waitUntil(() => document.querySelector('.zunt-cp-places.is-open'));
  await userEvent.keyboard('{Tab}');
  expect([places.classList.contains('is-open'), document.activeElement]).toEqual([false, city]);
});

const addressForm = () => {
  const form = h('form');
  form.innerHTML = `<input name="address"><input name="postalCode" data-postal-country="domicile" data-postal-city="city"><input name="city">
    <select name="domicile"><option value="">Choose</option><option>AT</option></select>`;
  document.body.append(form);
  return Object.fromEntries(
    ['address', 'postalCode', 'city', 'domicile'].map((name) => [name, form.querySelector(`[name=${name}]`)]),
  ) as Record<string, HTMLInputElement>;
};

test('places are offered once code and country are there, and fill the city', async () => {
  const asked = vi
    .spyOn(window, 'fetch')
    .mockImplementation(async () => Response.json({ places: [{ postalCode: '6800', city: 'Feldkirch', region: '' }] }));
  const { address, postalCode, city, domicile } = addressForm();
  await vi.waitUntil(() => postalCode!.autocomplete === 'postal-code');
  await vi.waitUntil(() => document.querySelector('summary'));
  // The search for addresses stands between the two.
  address!.focus();
  await userEvent.keyboard('{Tab}6800');
  expect(postalCode!.value).toBe('6800');
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect(asked).not.toHaveBeenCalled();
  await userEvent.selectOptions(domicile!, 'AT');
  await userEvent.click(await vi.waitUntil(() => document.querySelector('.zunt-cp-places .zunt-cp-item')));
  expect([asked.mock.calls[0]![0], city!.value]).toEqual(['/api/postal-places?country=AT&code=6800', 'Feldkirch']);

  // Whoever chooses one by mouse goes on from the code by Tab, and is not offered it again.
  const places = () => document.querySelector<HTMLElement>('.zunt-cp-places.is-open .zunt-cp-item');
  await userEvent.fill(postalCode!, '680');
  await vi.waitUntil(places);
  const gap = () => places()!.getBoundingClientRect().top - postalCode!.getBoundingClientRect().top;
  const before = gap();
  document.body.append(h('div', { style: 'height: 200vh' }));
  scrollTo({ top: 5, behavior: 'instant' });
  await vi.waitUntil(() => scrollY === 5 && gap() === before);
  await userEvent.click(places()!);
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect([postalCode!.value, document.activeElement, places()]).toEqual(['6800', postalCode, null]);

  await userEvent.fill(postalCode!, '680');
  await vi.waitUntil(places);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect([postalCode!.value, document.activeElement, places()]).toEqual(['6800', postalCode, null]);
});

test('a whole address fills the form at once; one that was asked for before the form changed does not come', async () => {
  const found = { label: 'Ring 1, 1010 Wien', address: 'Ring 1', city: 'Wien', countryCode: 'AT' };
  let answer = (_: Response) => {};
  vi.spyOn(window, 'fetch').mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  const fields = addressForm();
  Object.assign(fields.city!, { value: 'Wien' });
  await userEvent.click(await vi.waitUntil(() => document.querySelector('summary')));
  const search = document.querySelector<HTMLInputElement>('.zunt-address-search input')!;
  await vi.waitUntil(() => search.value === 'Wien');
  const ask = async () => {
    await userEvent.type(search, '{Enter}');
    return answer;
  };
  const late = await ask();
  await userEvent.fill(fields.postalCode!, '9999');
  late(Response.json({ addresses: [found] }));
  (await ask())(Response.json({ addresses: [found] }));
  const results = () => [...document.querySelectorAll<HTMLElement>('.zunt-address-search .zunt-cp-item')];
  await vi.waitUntil(() => results().length > 0);
  expect(results()).toHaveLength(1);
  const seen: string[] = [];
  fields.address!.addEventListener('input', () => seen.push(`${fields.city!.value} ${fields.postalCode!.value}`));
  results()[0]!.click();
  expect([fields.address!.value, fields.domicile!.value, seen]).toEqual(['Ring 1', 'AT', ['Wien ']]);
});
