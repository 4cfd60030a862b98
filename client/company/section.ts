// The panel is one column of sections, each a part with a life of its own: built once for a company and then only told what changed, so
// that what somebody types, the caret, an open fold and a chosen file stay where they are.

import type { Part } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { holdPlace } from '#ui/hold-place.ts';
import type { CompanyRecord, CorporateState } from './rules/records.ts';

interface Shown {
  /** Without one it is the form of a new company. */
  company: CompanyRecord | undefined;
  state: CorporateState;
}
export type Section = Required<Part<Shown>>;

/** What each section stands in: its heading, and a word at the end of that line. */
export function frame(title: string, { name = '', sandbox = false } = {}): { node: HTMLElement; heading: HTMLElement; note: HTMLElement } {
  const heading = h('h3', {}, title);
  const note = h('span', { class: 'company-note' });
  const header = h('header', {}, heading, sandbox && h('span', { class: 'company-sandbox' }, 'Sandbox'), note);
  return { node: h('section', { class: `kyc-step ${name}`.trim() }, header), heading, note };
}

/** A section that a new company does not have yet, nor one that `show` answers with false for. */
export function ofCompany(node: HTMLElement, show: (company: CompanyRecord, state: CorporateState) => unknown): Section {
  return {
    node,
    show({ company, state }) {
      node.hidden = !company || show(company, state) === false;
    },
  };
}

/** Text that is only there when it says something. */
export function say(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
  element.hidden = !text;
}

let redraw = (): void => {};
/** Shows all sections again, from what is known by now. */
export const redrawPanel = (): void => redraw();
export function followRedraws(follower: () => void): void {
  redraw = follower;
}

/** The one document, report or contract that is open for reading in the whole panel, by its key. */
let companyViewing = '';
export const isViewing = (key: string): boolean => companyViewing === key;
/** Who filled in the form of a paper is asked before it closes. */
const always = async (): Promise<boolean> => true;
let mayClose = always;
export function askBeforeClosing(ask: () => Promise<boolean>): () => void {
  mayClose = ask;
  return () => {
    if (mayClose === ask) mayClose = always;
  };
}

export async function toggleViewing(key: string, pressed?: HTMLElement): Promise<void> {
  if (!(await mayClose())) return;
  companyViewing = isViewing(key) ? '' : key;
  if (pressed) holdPlace(pressed, redraw);
  else redraw();
}
