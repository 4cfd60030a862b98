// The price board that members put into web sites of their own: no script, nothing of whoever looks at it, and links that open the exchange.
import type { MarketEntry } from '#exchange/rules/records.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Platform } from '../base/platform.ts';
import { escapeText } from '../base/site/pages.ts';
import { marketEntries } from './securities.ts';

const MOST = 20;
const USUAL = 8;
const FRESH_EVERY_SECONDS = 30;

function line({ symbol, name, currency, last, changePct, quotedIn }: MarketEntry): string {
  const change = Number(changePct || 0);
  const price = last ? `${quotedIn === 'percent' ? '' : `${currency} `}${last}${quotedIn === 'percent' ? ' %' : ''}` : '—';
  const sign = change > 0 ? '+' : '';
  const way = change > 0 ? 'up' : change < 0 ? 'down' : 'still';
  const words = changePct ? `<span class="${way}">${sign}${escapeText(String(changePct))} %</span>` : '';
  const address = `/exchange/market?symbol=${encodeURIComponent(symbol)}`;
  return `<tr><td><a href="${escapeText(address)}" target="_blank" rel="noopener"><strong>${escapeText(symbol)}</strong><small>${escapeText(name)}</small></a></td><td>${escapeText(price)}</td><td>${words}</td></tr>`;
}

export function priceBoardRoutes(app: App, { database }: Platform): void {
  app.get('/exchange/embed', forGuests, (asked) => {
    const wanted = (asked.req.query('symbols') ?? '').split(',').filter(Boolean).slice(0, MOST);
    const listed = marketEntries(database).filter(({ status }) => status === 'listed');
    const shown = wanted.length ? wanted.flatMap((symbol) => listed.find((one) => one.symbol === symbol) ?? []) : listed.slice(0, USUAL);
    const rows = shown.map(line).join('') || '<tr><td>No security is listed yet.</td></tr>';
    const markup = `<!doctype html><html lang="en"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><meta http-equiv="refresh" content="${FRESH_EVERY_SECONDS}"><title>ZUNT XCHG</title><link rel="stylesheet" href="/exchange/price-board"></head><body><main><table>${rows}</table></main><footer>ZUNT XCHG · sandbox prices</footer></body></html>`;
    return asked.body(markup, 200, {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-cache',
      'Referrer-Policy': 'no-referrer',
      'Content-Security-Policy':
        "default-src 'none'; style-src 'self'; font-src 'self'; base-uri 'none'; form-action 'none'; frame-ancestors *",
    });
  });
}
