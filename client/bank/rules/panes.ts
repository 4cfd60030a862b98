// How a screen's parts are laid out: in panes, and these in one column or two.

export interface Part {
  /** A heading, or a bar or head that holds one. */
  opens: boolean;
}

/** From which pane on a screen stands in the second column; never for those in one column. */
export const COLUMN_SIDES: Record<string, (index: number) => boolean> = {
  money: (index) => index > 1,
  pos: () => false,
};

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
export function columnsOf<Pane>(panes: readonly Pane[], isAside: (index: number) => boolean): [main: Pane[], side: Pane[]] {
  const first = panes.findIndex((_, index) => isAside(index));
  return first < 0 ? [[...panes], []] : [panes.slice(0, first), panes.slice(first)];
}
