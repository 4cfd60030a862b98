// The headlines of the stock market beside the bond, and the News tab.
import { askServer } from '#page/asking/ask-server.ts';
import { h } from '#ui/h.ts';
import { outsideLink, relativeAge, type StockNews, type StockNewsArticle } from '../rules/bond.ts';
import { all, chooseTab, data, find } from './tabs.ts';

const AGAIN_MS = 300_000;
const FLASH_MS = 1600;
const SIZES = '(max-width: 700px) 92vw, (max-width: 1180px) 33vw, 272px';

function showAges(): void {
  for (const time of all('.ex-news-time')) if (time.dataset.published) time.textContent = relativeAge(time.dataset.published);
}

function article({ link, title, source, publishedAt = '', hasImage, imageRavav, imageVersion }: StockNewsArticle): HTMLElement {
  const address = outsideLink(link);
  const picture = `/exchange/news-image/${encodeURIComponent(imageRavav ?? '')}/${encodeURIComponent(imageVersion ?? '')}`;
  const item = h(
    'article',
    {},
    address ? h('a', { href: address, target: '_blank', rel: 'noopener noreferrer' }, title) : h('strong', {}, title),
    hasImage &&
      h('img', {
        src: `${picture}?w=320`,
        srcset: `${picture}?w=320 320w, ${picture}?w=640 640w`,
        sizes: SIZES,
        alt: '',
        loading: 'lazy',
        onerror: () => void item.classList.add('no-media'),
      }),
    h(
      'small',
      {},
      source,
      publishedAt && ' · ',
      publishedAt && h('time', { class: 'ex-news-time', 'data-published': publishedAt }, relativeAge(publishedAt)),
    ),
  );
  return item;
}

let reads = 0;
async function loadStockNews(): Promise<void> {
  reads += 1;
  const mine = reads;
  const none = (why = ''): HTMLElement =>
    h(
      'p',
      { class: 'quiet' },
      `Live market headlines are not available right now${why}. This page never substitutes fabricated headlines.`,
    );
  let shown: HTMLElement[];
  try {
    const { articles, degraded } = await askServer<StockNews>('/api/exchange/news', { credentials: 'same-origin' });
    shown = articles.length ? articles.map(article) : [none(degraded ? ' (the news feed could not be reached)' : '')];
  } catch {
    shown = [none()];
  }
  if (mine === reads) find('#exStockNewsList').replaceChildren(...shown);
}

function filter(category: string): void {
  for (const button of all('.ex-news-filter')) {
    button.classList.toggle('active', button.dataset.filter === category);
    button.ariaPressed = String(button.dataset.filter === category);
  }
  for (const card of all('.ex-news-card, .ex-poster-article')) card.hidden = category !== 'all' && card.dataset.category !== category;
}

function jumpTo(slug: string): void {
  chooseTab('news');
  if (!data.EX_NEWS_META.some((one) => one.slug === slug)) return;
  filter('all');
  const card = all('.ex-news-card').find(({ dataset }) => dataset.slug === slug);
  if (!card) return;
  card.scrollIntoView({ behavior: 'smooth', block: 'center' });
  card.classList.add('ex-flash');
  setTimeout(() => card.classList.remove('ex-flash'), FLASH_MS);
}

export function startStockNews(): void {
  showAges();
  setInterval(showAges, 60_000);
  void loadStockNews();
  setInterval(() => void loadStockNews(), AGAIN_MS);
}

export function startNewsTab(): void {
  for (const button of all('.ex-news-filter')) button.addEventListener('click', () => filter(button.dataset.filter!));
  const toggle = find<HTMLInputElement>('#exPosterToggle');
  toggle.addEventListener('change', () => {
    find('#exNewsPoster').hidden = !toggle.checked;
    find('#exNewsGrid').hidden = toggle.checked;
  });
  document.addEventListener('click', (event) => {
    const link = (event.target as Element).closest<HTMLElement>('[data-newsjump]');
    if (!link) return;
    event.preventDefault();
    jumpTo(link.dataset.newsjump!);
  });
}
