import { holderRows } from '#page/drawing/holder-rows.ts';
import { api } from './api.ts';
import { showEuropean } from './number-field.ts';
import { COMPANY } from './page.ts';
import { europe, plainNumber } from './rules/numbers.ts';

/** The shareholders of a company that is registered here; `company` tells of which. */
export const registeredHolders = (company: () => string, edited: () => void) =>
  holderRows({
    look: 'xr-holder',
    withAddress: true,
    ask: (query) => api(`${COMPANY}/${encodeURIComponent(company())}/holders?${query}`),
    shares(field) {
      showEuropean(field);
      return {
        show(shares) {
          if (plainNumber(field.value) !== shares) field.value = europe(shares);
        },
        read: () => plainNumber(field.value),
      };
    },
    edited,
  });
