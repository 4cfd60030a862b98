// The words, tables and lists of the bond page.
import { type BondPageData, wholeDollars, yieldOf } from '#exchange/rules/bond.ts';
import type { PressArticle } from '#press/rules/articles.ts';
import { pressCategoryLabel, pressReaderOverlayHtml, pressReaderSourcesHtml } from '#press/rules/markup.ts';
import { webImageUrl } from '#press/rules/web-image.ts';
import { escapeText as e } from '../base/site/pages.ts';
import { CATEGORIES } from '../press/articles.ts';
import { type Bond, dollars, longDay, SYMBOL } from './terms.ts';
import { CONDITIONS, FIGURES, QUESTIONS, RISKS } from './texts.ts';

const EXAMPLE_AMOUNT = 10_000;
const sign = (name: string): string => `<svg class="icon" aria-hidden="true"><use href="#${name}"/></svg>`;
const tableTools = (rows: string[][], name: string, target: string): string =>
  `<button class="text-button" type="button" data-csv="${e(JSON.stringify(rows))}" data-csv-name="${name}">${sign('i-download')}Export</button>` +
  `<button class="text-button" type="button" data-print="#${target}">${sign('i-printer')}Print</button>`;

const panel = (key: string, content: string): string =>
  `<section class="ex-panel${key === 'overview' ? '' : ' is-text'}" id="ex-${key}" role="tabpanel" aria-labelledby="ex-tab-${key}" data-panel="${key}"${key === 'overview' ? '' : ' hidden'}>${content}</section>`;

function overview({ sheet, units, facts, payments }: Bond): string {
  const nominal = Number(sheet.nominal);
  const dates = payments.slice(-2).map((day) => longDay(day).replace(/ \d{4}$/, ''));
  const terms = [
    ['ISIN', sheet.isin],
    ['CUSIP', sheet.cusip.replace(/^(.{5})(.{3})/, '$1 $2')],
    ['Maturity', longDay(sheet.maturity)],
    ['Denomination', dollars(nominal)],
    ['Issue volume', dollars(units * nominal)],
    ['Ranking', 'Senior, secured'],
    ['Coupon dates', [...dates].reverse().join(', ')],
    ['Green certificate', 'QCH-2026-000118'],
  ];
  const { perCoupon } = yieldOf(EXAMPLE_AMOUNT, facts)!;
  const paid = payments.map((day, index) => [day, perCoupon + (index === payments.length - 1 ? EXAMPLE_AMOUNT : 0)] as const);
  const rows = [['Date', 'Payment'], ...paid.map(([day, amount]) => [day, amount.toFixed(2)])];
  const [first, ...rest] = sheet.name.split(' ');
  return panel(
    'overview',
    `<header class="ex-hero"><div><p class="quiet">Senior secured notes, due ${longDay(sheet.maturity)}</p><h1>${e(first!)}<br>${e(rest.join(' '))}</h1>
      <p>A fixed coupon, paid twice a year, secured on the buildings and turbines that the money builds.</p>
      <div class="ex-deal"><button class="button primary" type="button" data-action="buy" data-security="${SYMBOL}">Buy</button><button class="button" type="button" data-action="sell" data-security="${SYMBOL}">Sell</button></div>
      <p id="exTradeError" class="ex-trade-error" role="alert" hidden></p></div>
      <div class="ex-coupon"><strong>${e(sheet.couponRate)} %</strong><span>a year, fixed</span></div></header>
    <dl class="ex-terms">${terms.map(([name, value]) => `<div><dt>${name}</dt><dd>${e(value!)}</dd></div>`).join('')}</dl>
    <section id="exPayments" class="ex-payments"><header><h2>What ${dollars(EXAMPLE_AMOUNT)} pays</h2>${tableTools(rows, 'payments', 'exPayments')}</header>
      <ol>${paid.map(([day, amount]) => `<li><b>${wholeDollars(amount)}</b><span>${longDay(day).replace(/^(\d+ \w{3})\w*/, '$1')}</span></li>`).join('')}</ol></section>`,
  );
}

function issuer(): string {
  const questions = QUESTIONS.map(
    ([question, answer]) =>
      `<button class="ex-faq-q" type="button" aria-expanded="false"><span>${e(question)}</span><span class="ex-faq-caret" aria-hidden="true">+</span></button><p hidden>${e(answer)}</p>`,
  );
  const tabs = CONDITIONS.map(
    ({ key, label }, index) =>
      `<button class="ex-tc-tab${index ? '' : ' active'}" type="button" data-tc="${key}" aria-pressed="${!index}">${label}</button>`,
  );
  const clauses = CONDITIONS.map(
    ({ key, clauses }, index) =>
      `<div class="ex-tc-panel" data-tcpanel="${key}"${index ? ' hidden' : ''}>${clauses.map(([title, text]) => `<h3>${e(title)}</h3><p>${e(text)}</p>`).join('')}</div>`,
  );
  return panel(
    'issuer',
    `<h1>Questions and answers</h1><div class="ex-faq">${questions.join('')}</div><h2>Terms and conditions</h2><div class="ex-tc-tabs">${tabs.join('')}</div>${clauses.join('')}`,
  );
}

function risks(): string {
  const groups = RISKS.map(
    ({ key, label, items }) =>
      `<section class="ex-risk-group"><button class="ex-risk-group-head" type="button" data-riskgroup="${key}" aria-expanded="true"><span>${e(label)}</span>${sign('i-chevron-down')}</button>
      <ul class="ex-risk-items" data-riskitems="${key}">${items.map(([title, text]) => `<li class="ex-risk-item" data-risktext="${e(`${title} ${text}`.toLowerCase())}"><strong>${e(title)}</strong><p>${e(text)}</p></li>`).join('')}</ul></section>`,
  );
  return panel(
    'risks',
    `<h1>What can go wrong</h1><label class="search">${sign('i-search')}<input id="exRiskSearch" type="search" placeholder="Find a risk" aria-label="Find a risk"></label>${groups.join('')}`,
  );
}

function financials(): string {
  const tables = FIGURES.map(({ title, name, heads, rows }) => {
    const cells = (tag: string, row: string[]): string =>
      `<tr>${row.map((cell, index) => `<${tag}${index ? ' class="amount"' : ''}>${e(cell)}</${tag}>`).join('')}</tr>`;
    return `<section id="ex-${name}" class="ex-figures"><header><h2>${e(title)}</h2>${tableTools([heads, ...rows], name, `ex-${name}`)}</header>
      <div class="ex-scroll"><table class="table"><thead>${cells('th', heads)}</thead><tbody>${rows.map((row) => cells('td', row)).join('')}</tbody></table></div></section>`;
  });
  return panel(
    'financials',
    `<h1>What it pays you</h1><div class="ex-yield"><label class="field">Amount in dollars<input id="exYieldAmount" inputmode="numeric" value="${EXAMPLE_AMOUNT}"></label>
      <dl><div><dt>Each coupon</dt><dd id="exYieldSemi"></dd></div><div><dt>A year</dt><dd id="exYieldAnnual"></dd></div><div><dt>Until maturity</dt><dd id="exYieldTotal"></dd></div></dl></div>${tables.join('')}`,
  );
}

const documents = ({ EX_DOCS }: BondPageData): string =>
  panel(
    'documents',
    `<div class="ex-doc-list">${EX_DOCS.map(({ id, label }) => `<button class="ex-doc-item" type="button" data-doc="${id}">${sign('i-file-text')}${e(label)}</button>`).join('')}
      <span class="space"></span><a id="exDocOpen" class="text-button" href="${EX_DOCS[0]!.view}" target="_blank" rel="noopener">Open PDF</a><a id="exDocDownload" class="text-button" href="${EX_DOCS[0]!.download}" download>Download</a></div>
    <div class="ex-doc-tools"><button id="exDocPrev" class="icon-button" type="button" aria-label="Previous page" title="Previous page">${sign('i-chevron-left')}</button><input id="exDocPageJump" class="input" type="number" min="1" value="1" aria-label="Page"><button id="exDocNext" class="icon-button" type="button" aria-label="Next page" title="Next page">${sign('i-chevron-right')}</button>
      <span id="exDocPageLabel" class="quiet number"></span><label class="ex-check"><input id="exDocEndless" type="checkbox">Endless scroll</label><span class="space"></span>
      <input id="exDocFind" class="input" type="search" placeholder="Find in this document" aria-label="Find in this document"><button id="exDocFindBtn" class="button" type="button">Find</button></div>
    <p id="exDocFindStatus" class="quiet" role="status"></p><div id="exDocCanvasWrap" class="ex-doc-pages" tabindex="0"></div>`,
  );

const chart = ({ EX_CHART_SYMBOLS }: BondPageData): string =>
  panel(
    'chart',
    `<div class="ex-chart-tabs">${EX_CHART_SYMBOLS.map(({ key, symbol }) => `<button class="ex-chart-tab" type="button" data-key="${key}">${e(symbol.slice(symbol.indexOf(':') + 1))}</button>`).join('')}</div>
    <p id="exChartSymbolNote" class="quiet"></p><div id="exChartContainer" class="ex-chart"></div>`,
  );

function newsTab(articles: readonly PressArticle[]): string {
  const used = CATEGORIES.filter(({ key }) => articles.some(({ category }) => category === key));
  const filters = [{ key: 'all', label: 'All' }, ...used].map(
    ({ key, label }) =>
      `<button class="ex-news-filter${key === 'all' ? ' active' : ''}" type="button" data-filter="${e(key)}" aria-pressed="${key === 'all'}">${e(label)}</button>`,
  );
  const cards = articles.map(
    ({ slug, category, headline, dek, image, publishedAt }) =>
      `<a class="ex-news-card" href="/press/article/${encodeURIComponent(slug)}" data-press-open="${e(slug)}" data-category="${e(category)}" data-slug="${e(slug)}">${image ? `<img src="${e(webImageUrl(image, 640))}" alt="" loading="lazy">` : ''}<small>${e(pressCategoryLabel({ category }, CATEGORIES))}</small><strong>${e(headline)}</strong><span>${e(dek)}</span><time data-published="${e(publishedAt)}"></time></a>`,
  );
  const poster = articles.map(
    ({ slug, category, headline, dek }) =>
      `<article class="ex-poster-article" data-category="${e(category)}"><h2><a href="/press/article/${encodeURIComponent(slug)}" data-press-open="${e(slug)}">${e(headline)}</a></h2><p>${e(dek)}</p></article>`,
  );
  return panel(
    'news',
    `<div class="ex-news-tools"><div class="ex-news-filters">${filters.join('')}</div><label class="ex-check"><input id="exPosterToggle" type="checkbox">As a poster</label></div>
    <div id="exNewsGrid" class="ex-news-grid">${cards.join('')}</div><div id="exNewsPoster" class="ex-news-poster" hidden>${poster.join('')}</div>`,
  );
}

const SHORT = 5;

export function drawBondPage(bond: Bond, data: BondPageData, articles: readonly PressArticle[]): string {
  const tabs = data.EX_TAB_LABELS.map(
    ({ key, label }, index) =>
      `<button class="ex-tab${index ? '' : ' active'}" type="button" role="tab" id="ex-tab-${key}" aria-controls="ex-${key}" aria-selected="${!index}" tabindex="${index ? -1 : 0}" data-tab="${key}">${label}</button>`,
  );
  const press = articles
    .slice(0, SHORT)
    .map(
      ({ slug, headline, publishedAt }) =>
        `<article><a href="/press/article/${encodeURIComponent(slug)}" data-press-open="${e(slug)}">${e(headline)}</a><small><time data-published="${e(publishedAt)}"></time></small></article>`,
    );
  return `<main class="ex-page">
    <aside class="ex-column" aria-label="Stock market news"><h2>Stock market news</h2><div id="exStockNewsList"><p class="quiet">Loading…</p></div></aside>
    <div id="exCenter" class="ex-center"><div class="ex-tab-row"><div id="exTabs" class="ex-tab-band" role="tablist">${tabs.join('')}</div><button id="exTabsMore" class="icon-button" type="button" aria-label="More tabs" title="More tabs" hidden>${sign('i-chevron-right')}</button></div>
    ${overview(bond)}${issuer()}${risks()}${financials()}${documents(data)}${chart(data)}${newsTab(articles)}</div>
    <aside class="ex-column is-press" aria-label="ZUNT Press"><h2>ZUNT Press</h2>${press.join('')}</aside>
  </main>${pressReaderOverlayHtml()}${pressReaderSourcesHtml([...articles], CATEGORIES)}`;
}
