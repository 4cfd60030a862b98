// How a screen's parts are laid out: in panes, and these in one column or two.

interface Pane {
  /** Staff review somebody's identity there. */
  isReview: boolean;
}
interface Part {
  /** A heading, or a bar or head that holds one. */
  opens: boolean;
}

type IsAside = (index: number, pane: Pane) => boolean;

/** From which pane on a screen stands in the second column; never for those in one column. */
const COLUMN_SIDES: Record<string, IsAside> = {
  money: (index) => index > 1,
  pos: () => false,
};

/** How a screen is laid out in columns, if it is. */
export const sideOf = (tile: string, isBackOffice: boolean): IsAside | undefined =>
  tile === 'accounts' && isBackOffice ? (_, { isReview }) => isReview : COLUMN_SIDES[tile];

/** Cuts a screen's parts into panes: each part that opens one begins it, and so does the first. */
export function panesOf<One extends Part>(parts: readonly One[]): One[][] {
  const panes: One[][] = [];
  for (const part of parts) {
    if (part.opens || !panes.length) panes.push([]);
    panes.at(-1)!.push(part);
  }
  return panes;
}

/** The main column and the one beside it. What follows a pane at the side stands there too. */
export function columnsOf<One extends Pane>(panes: readonly One[], isAside: IsAside): [main: One[], side: One[]] {
  const first = panes.findIndex((pane, index) => isAside(index, pane));
  return first < 0 ? [[...panes], []] : [panes.slice(0, first), panes.slice(first)];
}
