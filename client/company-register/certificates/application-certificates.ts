// The certificates of a company that is applied for, as pictures, and the designer that changes them in the applicant's words.
import type { CompanyApplication, CorporateState } from '#company/rules/records.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { change, changeOnce } from '../api.ts';
import { page, reading, render } from '../page.ts';
import { act, message, note, say, sayMeanwhile } from '../parts.ts';
import { stockKey } from '../rules/certificates.ts';

const CHANGES = 10;
const FIRST_SEEN = 2;

export function applicationCertificates(application: CompanyApplication, path: string): HTMLElement | false {
  const { id, acceptedAt, holders, design, designer, updatedAt } = application;
  if (holders.length === 0) return false;
  return lasting(`application-certificates-${id}`, [updatedAt, design, acceptedAt, JSON.stringify(designer), reading()], () => ({
    node: h(
      'section',
      { class: 'xr-step' },
      h('h3', {}, acceptedAt ? 'Your certificates' : 'Your certificates · SAMPLE until accepted'),
      pictures(application, path),
      !acceptedAt && (page.config.designs ?? []).length > 0 && designerPart(application, path),
      note('Every document of the company, these certificates among them, is in your bank under Documents as a PDF.'),
    ),
  }));
}

function pictures({ holders, updatedAt, design }: CompanyApplication, path: string): HTMLElement {
  const certificates = [
    ['register', 'Corporate Register Certificate'],
    ...holders.map((holder, at) => [stockKey(holder, at), `Stock Certificate · ${holder.name}`]),
  ] as [key: string, title: string][];
  const address = (key: string): string => {
    const version = new URLSearchParams({ size: 'preview', v: updatedAt, d: design ?? '' });
    return `${path}/certificates/${encodeURIComponent(key)}.jpg?${version}`;
  };
  const all = certificates.map(([key]) => address(key));
  const titles = certificates.map(([, title]) => title);
  const enlarge = async (place: number): Promise<void> => {
    const { picture } = await pdfWindowReady();
    picture({ pictures: all, ravav: place, titles });
  };
  return h(
    'div',
    { class: 'xr-application-certificates' },
    certificates.map(([, title], place) =>
      h(
        'figure',
        {},
        h(
          'button',
          { type: 'button', 'data-reads': '', 'aria-label': `${title}, larger`, onclick: () => void enlarge(place).catch(() => {}) },
          h('img', { src: all[place], alt: title, loading: place < FIRST_SEEN ? 'eager' : 'lazy', width: 1414, height: 1000 }),
        ),
        h('figcaption', {}, title),
      ),
    ),
  );
}

/** Wishes that are being written, by application: the part is drawn anew with each change of it. */
const wishes = new Map<string, string>();

function designerPart({ id, designer }: CompanyApplication, path: string): HTMLElement {
  const { own, left } = designer ?? { own: false, left: CHANGES };
  const line = message();
  const isUsed = left < 1 || reading();
  const words = h('input', {
    class: 'input',
    maxlength: 300,
    placeholder: 'e.g. navy frame, warmer paper',
    'aria-label': "A small change to your stock certificate's design",
    enterkeyhint: 'send',
    disabled: isUsed,
    'data-unkept': '',
    value: wishes.get(id) ?? '',
    oninput: ({ target }) => void wishes.set(id, (target as HTMLInputElement).value),
    onkeydown(press) {
      if (press.key !== 'Enter' || press.isComposing) return;
      press.preventDefault();
      void send();
    },
  });
  const button = h(
    'button',
    { class: 'icon-button', type: 'button', 'aria-label': 'Send the change to Z.U.N.T', disabled: isUsed, onclick: () => void send() },
    icon('i-arrow-right'),
  );
  const ask = (step: string, body: object = {}): Promise<unknown> =>
    change(() => changeOnce<CorporateState>(`${path}/design/${step}`, body)).then(render);
  async function send(): Promise<void> {
    const request = words.value.trim();
    if (!request) {
      say(line, 'Write the change you would like', true);
      return;
    }
    if (button.disabled) return;
    words.disabled = true;
    button.disabled = true;
    sayMeanwhile(line, 'Z.U.N.T is changing your design. This takes up to a minute.');
    try {
      // The answer draws the part anew.
      wishes.delete(id);
      await ask('change', { request });
    } catch (failure) {
      say(line, (failure as Error).message, true);
      wishes.set(id, words.value);
      words.disabled = isUsed;
      button.disabled = isUsed;
    }
  }
  return h(
    'div',
    { class: 'xr-designer' },
    h('h4', {}, 'Z.U.N.T designer · your stock certificate'),
    h('div', { class: 'xr-actions' }, words, button),
    h(
      'div',
      { class: 'xr-actions' },
      note(left > 0 ? `${left} of ${CHANGES} changes left` : `All ${CHANGES} changes are used`),
      own && [act('Undo', '', line, () => ask('undo')), act('Original design', '', line, () => ask('original'))],
    ),
    line,
  );
}
