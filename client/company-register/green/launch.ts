// How somebody new brings a project to the exchange, with the presentation that tells of it; and one that did, as slides beside.
import { fileBase64 } from '#page/files/file-data.ts';
import { busy } from '#page/sending/busy.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import type { IconName } from '#ui/icon-names.ts';
import { onceAFrame } from '#ui/once-a-frame.ts';
import { api } from '../api.ts';
import { page, reading, render } from '../page.ts';
import { act, day, message, note, say } from '../parts.ts';
import { readPdf } from '../reports.ts';
import type { LaunchInfo } from '../rules/green.ts';
import { type TabRead, tabRead } from '../tab-reads.ts';

let launch: TabRead<LaunchInfo> | undefined;
let chosenVendor = '';

const step = (picture: IconName, isDone: boolean, ...content: (Node | string | false)[]): HTMLElement =>
  h(
    'li',
    { class: isDone ? 'is-done' : '' },
    icon(isDone ? 'i-circle-check' : picture),
    h('div', {}, isDone && h('span', { class: 'visually-hidden' }, 'Done: '), content),
  );

export function launchSection(choose: (tab: string) => void): HTMLElement {
  const { launch: settings, tabs } = page.config;
  launch ??= tabRead(settings.api);
  const read = reading() ? undefined : launch.get();
  const info = read && !('error' in read) ? read : undefined;
  const vendors = info?.vendors ?? [];
  const vendor = vendors.find(({ id }) => id === chosenVendor) ?? vendors[0];
  const isReady = !!info?.registered && !!vendor;
  const why =
    read && 'error' in read
      ? read.error
      : info && !info.registered
        ? 'Register your account first.'
        : 'Register your vendor building first.';

  const name = ({ number, name: called }: LaunchInfo['vendors'][number]): string => `${number || '—'} · ${called}`;
  const choice = h(
    'select',
    {
      class: 'input',
      'aria-label': 'Vendor',
      onchange({ currentTarget }) {
        chosenVendor = (currentTarget as HTMLSelectElement).value;
        render();
      },
    },
    vendors.map((one) => h('option', { value: one.id, selected: one === vendor }, name(one))),
  );
  const tabButton = (key: string): HTMLElement =>
    h(
      'button',
      { class: 'button', type: 'button', 'data-reads': '', onclick: () => choose(key) },
      tabs.find(([tab]) => tab === key)?.[1] ?? key,
    );
  return h(
    'section',
    { class: 'panel xr-box xr-launch', 'data-key': 'launch' },
    h('header', {}, h('h2', {}, 'Launch your project')),
    h(
      'ol',
      {},
      step('i-user-plus', !!info?.registered, h('strong', {}, 'Register your account'), !info?.registered && h('div', { class: 'xr-do' })),
      step(
        'i-building-2',
        !!vendor,
        h('p', {}, 'Select your building and Division as a Vendor place to where your project fits best.'),
        note('Choose with care: the place becomes your private business office, with the way to partners, production and finance.'),
        ...vendors.map((one) => h('p', {}, `${name(one)} · ${one.buildingName}`)),
        vendors.length === 0 && h('a', { class: 'button', href: settings.membership }, 'Professional membership'),
      ),
      step(
        'i-presentation',
        !!vendor?.presentation,
        h('strong', {}, 'Upload your project presentation'),
        vendors.length > 1 && choice,
        lasting('presentation', [JSON.stringify(vendor), isReady], () => ({ node: presentationUpload(vendor, isReady) })),
        !isReady && !!read && note(why),
      ),
      step(
        'i-rocket',
        false,
        h(
          'p',
          {},
          'Select whether you transform an existing company into a PLC (upload your company document into the section “Reform into a PLC”, the tab at the header) or form a new company',
        ),
        h('div', { class: 'xr-actions' }, tabButton('reform'), tabButton('plc')),
      ),
    ),
  );
}

/** Says what went wrong however often the page is drawn meanwhile. */
function presentationUpload(vendor: LaunchInfo['vendors'][number] | undefined, isReady: boolean): HTMLElement {
  const { launch: settings } = page.config;
  const { presentation } = vendor ?? {};
  const line = message();
  const input = h('input', { type: 'file', accept: 'application/pdf', hidden: true });
  const send = act(presentation?.name ?? 'Project Presentation', '', line, async () => input.click());
  send.disabled = !isReady;
  input.addEventListener('change', async () => {
    const [file] = input.files ?? [];
    input.value = '';
    if (!file || !vendor) return;
    send.disabled = true;
    say(line, 'Sending…');
    try {
      if (file.size > settings.max) throw new Error(`The project presentation may be at most ${settings.max / 1_048_576} MB`);
      const body = { vendorId: vendor.id, fileName: file.name, contentBase64: await fileBase64(file) };
      await busy(() => launch!.change(() => api<LaunchInfo>(settings.api, body, 'PUT')));
      say(line, '');
      render();
    } catch (failure) {
      say(line, (failure as Error).message, true);
    }
    send.disabled = false;
  });
  return h(
    'div',
    {},
    h('div', { class: 'xr-actions' }, send, input, presentation ? openPresentation(presentation.url) : ''),
    presentation ? note(`Sent ${day(presentation.uploadedAt)}`) : '',
    line,
  );
}

const openPresentation = (url: string): HTMLElement =>
  h(
    'button',
    { class: 'button', type: 'button', 'data-reads': '', onclick: () => void readPdf(url, 'Project presentation', false) },
    'Open',
  );

const WIDTHS = [640, 960, 1280, 1920];
/** Built once, so that it stays at its slide. */
export const presentationDeck = (): HTMLElement => lasting('deck', [], () => ({ node: buildDeck() }));

function buildDeck(): HTMLElement {
  const { slides } = page.config.launch;
  const counter = h('span', { class: 'xr-deck-count', 'aria-live': 'polite' }, `1 / ${slides.length}`);
  const track = h(
    'div',
    { class: 'xr-deck-track', tabindex: 0, role: 'region', 'aria-label': 'Greyfold presentation' },
    slides.map(({ picture, title }, place) =>
      h(
        'figure',
        {},
        h('img', {
          src: `${picture}?w=1280`,
          srcset: WIDTHS.map((width) => `${picture}?w=${width} ${width}w`).join(', '),
          sizes: '(max-width: 1100px) 92vw, 46vw',
          alt: title,
          width: 1920,
          height: 1080,
          loading: place ? 'lazy' : 'eager',
          decoding: 'async',
        }),
      ),
    ),
  );
  const stepWidth = (): number => {
    const [first, second] = track.children;
    return Math.max(1, first && second ? second.getBoundingClientRect().left - first.getBoundingClientRect().left : track.clientWidth);
  };
  const turn = (way: number): void => track.scrollBy({ left: way * stepWidth(), behavior: 'smooth' });
  track.addEventListener('keydown', (press) => {
    const way = { ArrowRight: 1, ArrowLeft: -1 }[press.key];
    if (!way) return;
    press.preventDefault();
    turn(way);
  });
  track.addEventListener(
    'scroll',
    onceAFrame(() => {
      const place = Math.min(slides.length, Math.round(track.scrollLeft / stepWidth()) + 1);
      counter.textContent = `${place} / ${slides.length}`;
    }),
    { passive: true },
  );
  const arrow = (label: string, picture: IconName, way: number): HTMLElement =>
    h(
      'button',
      { class: 'icon-button', type: 'button', 'aria-label': label, title: label, 'data-reads': '', onclick: () => turn(way) },
      icon(picture),
    );
  return h(
    'section',
    { class: 'xr-deck' },
    track,
    h('div', { class: 'xr-deck-bar' }, arrow('Back', 'i-chevron-left', -1), counter, arrow('Next', 'i-chevron-right', 1)),
  );
}
