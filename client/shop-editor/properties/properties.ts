// The properties of the chosen block, or of the page when none is chosen.
import { announce } from '#page/drawing/announce.ts';
import { fill, lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { arrange, arranged } from '../canvas/arrangement.ts';
import { config, named } from '../config.ts';
import { $ } from '../dom.ts';
import { hub } from '../hub.ts';
import { browsing, panelPictures } from '../pictures.ts';
import { FRONT_PAGE } from '../rules/content.ts';
import { geo, type Screen, type ShopBlock, topZ } from '../rules/record.ts';
import { keepEarlier } from '../saving/earlier.ts';
import { changed } from '../saving/saving.ts';
import { sectionHeading } from '../saving/section-saves.ts';
import { find, shopAddress, state } from '../working-record.ts';
import {
  actionButton,
  type BlockOf,
  bound,
  colour,
  field,
  group,
  numberInput,
  type PanelChoices,
  type PanelRow,
  refreshControls,
  textInput,
  tickBox,
} from './panel-fields.ts';
import { typeFields } from './type-fields.ts';

const row = (key: string, draw: () => HTMLElement, mark?: unknown): PanelRow => ({ key, mark, draw });

/** Every block's own place on that screen goes: it is laid out by rule again. */
function automaticAgain(screen: Screen): void {
  keepEarlier();
  for (const block of state.page.blocks) delete block[screen];
  changed();
}

function backdropRow(backdrop: string): PanelRow {
  const takeAway = (): void => {
    delete state.page.backdrop;
    changed();
  };
  const draw = (): HTMLElement =>
    group(
      'Background picture',
      h(
        'div',
        { class: 'pe-thumbs' },
        h(
          'span',
          { class: 'pe-held' },
          panelPictures.take(browsing(backdrop, 160)),
          h('button', { type: 'button', title: 'Take away', 'aria-label': 'Take away', onclick: takeAway }, '×'),
        ),
      ),
    );
  return row('backdrop', draw, backdrop);
}

function pageRows(): PanelRow[] {
  const { screen, page } = state;
  const name = screen === 'phone' ? 'Phone' : 'Tablet';
  return [
    row('heading', () => sectionHeading('Page')),
    ...(screen
      ? [
          row(
            'screen',
            () =>
              group(
                name,
                arranged() ? actionButton('Automatic again', () => automaticAgain(screen)) : h('span', { class: 'quiet' }, 'Automatic'),
              ),
            arranged(),
          ),
        ]
      : []),
    row('background', () =>
      group(
        'Background',
        colour(() => state.page, 'background'),
      ),
    ),
    ...(page.backdrop ? [backdropRow(page.backdrop)] : []),
  ];
}

function boxFields(of: BlockOf): HTMLElement {
  const box = () => geo(of(), state.screen);
  const one = (label: string, key: 'x' | 'y' | 'w' | 'h'): HTMLElement => field(label, numberInput(box, key, { before: arrange }));
  return h('div', { class: 'pe-box' }, one('Left', 'x'), one('Top', 'y'), one('Width', 'w'), one('Height', 'h'));
}

function shownRow(of: BlockOf, screen: Screen): HTMLElement {
  const shown = {
    get isShown() {
      return !of()[screen]?.hidden;
    },
    set isShown(value: boolean) {
      const place = of()[screen];
      if (value) delete place?.hidden;
      else if (place) place.hidden = true;
    },
  };
  return tickBox(() => shown, 'isShown', `Shown on the ${screen}`, arrange);
}

/** The shop's own pages, as places for a link. */
function pagePicker(of: BlockOf): HTMLSelectElement {
  const pages: PanelChoices = [FRONT_PAGE, ...state.pages].map(({ slug, name }) => [shopAddress(slug), name] as const);
  const control = h(
    'select',
    {},
    [['', 'Choose a page…'] as const, ...pages].map(([value, label]) => h('option', { value }, label)),
  );
  control.addEventListener('change', () => {
    if (!control.value) return;
    of().link = control.value;
    changed();
  });
  return bound(control, () => {
    control.value = pages.some(([address]) => address === of().link) ? of().link : '';
  });
}

function toFront(block: ShopBlock): void {
  block.z = topZ(state.page.blocks) + 1;
  changed();
}
function toBack(block: ShopBlock): void {
  for (const other of state.page.blocks) other.z += 1;
  block.z = 0;
  changed();
}
function putAside(block: ShopBlock): void {
  block.parked = true;
  state.selected = '';
  changed();
}
/** Takes the chosen block off the page. */
export function remove(): void {
  const block = find(state.selected);
  if (!block) return;
  // Not at the next block: a second press would take that one too.
  goOnAt(() => $('#peCanvas .pe-blocks'));
  keepEarlier();
  announce(`${named(block)} removed`);
  state.page.blocks = state.page.blocks.filter(({ id }) => id !== state.selected);
  state.selected = '';
  changed();
}

const actions = (of: BlockOf): HTMLElement =>
  h(
    'div',
    { class: 'pe-actions' },
    actionButton('In front', () => toFront(of())),
    actionButton('Behind', () => toBack(of())),
    actionButton('To the scratchpad', () => putAside(of())),
    actionButton('Remove', remove, 'danger'),
  );

function blockRows(block: ShopBlock): PanelRow[] {
  // Found anew each time: an undone layout brings other records under the same ids.
  const of: BlockOf = () => find(block.id) ?? block;
  const { screen } = state;
  return [
    row('heading', () => sectionHeading(named(block)), named(block)),
    row('box', () => boxFields(of)),
    screen ? row('shown', () => shownRow(of, screen)) : row('full', () => tickBox(of, 'full', 'The screen’s whole width')),
    row('background', () => group('Background', colour(of, 'background'))),
    ...(config.linked.includes(block.type)
      ? [
          row('link', () => field('Link', textInput(of, 'link', { maxlength: 400 }))),
          row('page', () => field('Page of this shop', pagePicker(of)), state.pages),
        ]
      : []),
    ...typeFields(of),
    row('actions', () => actions(of)),
  ];
}

function drawProps(): void {
  const panel = $('#peProps');
  // A document's name that is being written there stays under the hand.
  if (panel.contains(document.activeElement) && document.activeElement!.matches('[data-naming]')) return;
  const block = find(state.selected);
  const rows = block && !block.parked ? blockRows(block) : pageRows();
  const about = [block?.id ?? '', state.screen, state.pageSlug];
  const part = ({ key, mark, draw }: PanelRow): HTMLElement =>
    lasting(key, [JSON.stringify([...about, mark])], () => {
      const old = panel.querySelector(`:scope > [data-key="${key}"]`);
      if (old) panelPictures.replace(old);
      const node = draw();
      return { node, show: () => refreshControls(node) };
    });
  fill(panel, rows.map(part));
  panelPictures.done();
}

export function bindProperties(): void {
  hub.drawProps = drawProps;
}
