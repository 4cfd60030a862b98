import { h } from '#ui/h.ts';
import { styled } from './outer-page.ts';

/** Saves what the browser can't show. */
export const saveLink = (address: string, name: string): HTMLElement =>
  styled(h('a', { href: address, download: name }, `Save “${name}” to this device`), {
    color: '#7f172a',
    font: '500 15px/1.5 "Inter Variable", system-ui, sans-serif',
    overflowWrap: 'anywhere',
  });
