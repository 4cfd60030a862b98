// An address book of 10,000 contacts: a key in its search, its opening, and the count of somebody's other cards.
import { showContacts } from '#contacts/address-book.ts';
import { bindContactList } from '#contacts/list.ts';
import { contactIdentity, normalizeContact, type StoredContact } from '#contacts/rules/contact.ts';
import { contactLine, duplicateFinder } from '#contacts/rules/contact-list.ts';
import { analyzeContactImport } from '#contacts/rules/import-analysis.ts';
import type { ImportInput } from '#contacts/rules/import-input.ts';
import { parseVcards } from '#contacts/rules/vcard-reading.ts';
import { keepingAwake } from '#contacts/transfer/awake.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { h } from '#ui/h.ts';
import { type Comparison, middleOf } from './timing.ts';

const FIRST = 'Anna Jonas Marta Pavel Elena Aiko Heinrich Luca Ingrid Yasmin'.split(' ');
const LAST = 'Berg Weber Keller Rossi Tanaka Dubois Hohenwarter Schneider'.split(' ');

const book: StoredContact[] = Array.from({ length: 10_000 }, (_, index) => ({
  ...normalizeContact({
    firstName: FIRST[index % FIRST.length],
    lastName: `${LAST[index % LAST.length]} ${index}`,
    organization: `Firm ${index % 300}`,
    emails: [`contact${index}@people.example`],
    phones: [`+43 660 ${1_000_000 + index}`],
  }),
  id: `c${index}`,
}));

/** The window with all contacts in its list; drawn again by whoever measures. */
function openBook(): HTMLElement {
  document.body.innerHTML = mainPage();
  $('#contactIncubatorDialog').show();
  bindContactList();
  showContacts(book);
  return $('#contactList');
}

const plainRow = (contact: StoredContact): HTMLElement => {
  const { title, detail } = contactLine(contact);
  return h('div', { class: 'contact-row' }, h('span', { class: 'title' }, title), h('span', { class: 'detail' }, detail));
};

function key(): Comparison {
  const list = openBook();
  const words = ['w', 'we', 'web', 'webe', 'weber', 'weber 1', 'weber 12'];
  let typed = 0;
  const ours = middleOf(() => {
    const field = $('#contactSearch');
    field.value = words[typed++ % words.length]!;
    field.dispatchEvent(new Event('input'));
    void list.scrollHeight;
  }, 21);
  const yardstick = middleOf(() => {
    const wanted = words[typed++ % words.length]!;
    const found = book.filter(({ nickname, name, organization, jobTitle, email, mobilePhone }) =>
      [nickname, name, organization, jobTitle, email, mobilePhone].filter(Boolean).join(' ').toLowerCase().includes(wanted),
    );
    list.replaceChildren(...found.map(plainRow));
    void list.scrollHeight;
  });
  return { name: 'a key in the search over 10,000 contacts', ours, yardstick, against: 'searching and drawing all anew' };
}

function opening(): Comparison {
  const list = openBook();
  const ours = middleOf(() => {
    // Another list each time: nothing is ready for it.
    showContacts(book.map((contact) => ({ ...contact, id: `${contact.id}x` })));
    void list.scrollHeight;
  });
  const yardstick = middleOf(() => {
    list.replaceChildren(...book.map(plainRow));
    void list.scrollHeight;
  }, 3);
  return { name: 'opening the list of 10,000 contacts', ours, yardstick, against: 'drawing the whole list' };
}

function duplicates(): Comparison {
  const find = duplicateFinder(book);
  let opened = 0;
  const ours = middleOf(() => void find(book[opened++]!), 21);
  const yardstick = middleOf(() => {
    const mine = contactIdentity(book[opened]!);
    void book.filter((contact) => normalizeContact(contact).email === mine).length;
  }, 3);
  return { name: "counting somebody's cards among 10,000", ours, yardstick, against: 'normalising every contact' };
}

/** A file with as many contacts as the book has: half of them are there already. */
const file = (): string =>
  book
    .map(({ name, emails, phones }, index) =>
      [
        'BEGIN:VCARD',
        'VERSION:3.0',
        `FN:${name}`,
        `EMAIL;TYPE=INTERNET:${index % 2 ? emails[0]!.value : `new${index}@people.example`}`,
        `TEL;TYPE=CELL:${phones[0]!.value}`,
        'END:VCARD',
      ].join('\r\n'),
    )
    .join('\r\n');

function* reading(text: string) {
  const entries: ImportInput[] = [];
  for (const entry of parseVcards(text)) {
    entries.push({ ...entry });
    yield undefined;
  }
  return yield* analyzeContactImport(entries, book);
}

/** How long the page is silent at most while a file is read and compared, beside the whole of that work. */
async function importing(): Promise<Comparison> {
  const text = file();
  let last = performance.now();
  let longest = 0;
  const beats = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  });
  const began = performance.now();
  await keepingAwake(reading(text));
  const whole = performance.now() - began;
  await new Promise((resolve) => setTimeout(resolve, 20));
  clearInterval(beats);
  return { name: 'silence while 10,000 contacts are imported', ours: longest, yardstick: whole, against: 'the whole import' };
}

export const contacts = { contactImport: importing, contactSearch: key, contactList: opening, contactDuplicates: duplicates };
