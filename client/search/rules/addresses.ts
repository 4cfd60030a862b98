// Addresses and marks that come from outside. Only those of the web lead anywhere.
import { readAddress } from '#page/rules/read-address.ts';
import type { AiSearchResult } from './records.ts';

export function webAddress(address: unknown): string | undefined {
  const url = typeof address === 'string' ? readAddress(address) : null;
  return url && ['https:', 'http:'].includes(url.protocol) ? url.href : undefined;
}

/** Read inside the window; others open by themselves. */
export const isReadHere = (address: string): boolean => address.startsWith('https:');

export const hostOf = (address: string): string => readAddress(address)?.hostname.replace(/^www\./, '') ?? '';

/** The pieces of an answer: its words, and the marks whose result can be opened. */
export function answerPieces(
  text: string,
  results: readonly AiSearchResult[],
): (string | { mark: string; title: string; address: string })[] {
  return text
    .split(/(\[\d+\])/)
    .filter(Boolean)
    .map((piece) => {
      const mark = /^\[(\d+)\]$/.exec(piece)?.[1];
      const result = mark ? results[Number(mark) - 1] : undefined;
      const address = result && webAddress(result.url);
      return address ? { mark: mark!, title: result.title, address } : piece;
    });
}
