// The choice of the call sound as a piece of its own, for places that have no markup for it. Their styles do not reach into it.
import { h } from '#ui/h.ts';
import { toneKey } from './choice.ts';
import { bindCallToneSelect } from './picker.ts';

interface CallToneFooter extends HTMLElement {
  /** For whoever shows it again. */
  refreshChoice(): void;
}

const STYLE = `
  :host { display: block; color: inherit; font: 15px/1.4 inherit; }
  .row, .pair { display: flex; align-items: center; gap: 8px; }
  .row { flex-wrap: wrap; }
  .pair { flex: 1 1 155px; min-width: 155px; }
  label { font-weight: 600; }
  select { flex: 1; min-width: 0; }
  select, button { min-height: 44px; padding: 0 14px; border: 1px solid color-mix(in srgb, currentColor 25%, transparent); border-radius: 999px; background: transparent; color: inherit; font: inherit; }
  .pair button { flex: none; min-width: 44px; padding: 0; }
  option { color: #221c1e; background: #fff; }
  button[hidden] { display: none; }
  :focus-visible { outline: 3px solid currentColor; outline-offset: 2px; }
  p { margin: 4px 0 0; }
  p:empty { display: none; }
`;

export function createCallToneFooter(owner: () => string = () => ''): CallToneFooter {
  const select = h('select', { id: 'callTone' });
  const preview = h('button', { type: 'button', title: 'Preview call alert', 'aria-label': 'Preview call alert' }, '▶');
  const replace = h('button', { type: 'button', hidden: true }, 'Choose audio file');
  const file = h('input', { type: 'file', accept: 'audio/*', hidden: true });
  const status = h('p', { role: 'status' });
  const style = h('style', { nonce: pageNonce() }, STYLE);

  const footer = h('footer', { class: 'chatixo-call-tone', 'aria-label': 'Call sound' });
  footer
    .attachShadow({ mode: 'open' })
    .append(
      style,
      h('div', { class: 'row' }, h('label', { for: 'callTone' }, 'Incoming call'), h('span', { class: 'pair' }, select, preview)),
      replace,
      file,
      status,
    );
  const refreshChoice = bindCallToneSelect(select, preview, undefined, { file, replace, status, owner })!;
  addEventListener('storage', ({ key }) => (key === null || key === toneKey(owner())) && refreshChoice());
  return Object.assign(footer, { refreshChoice });
}

/** Where the page's policy lets only marked styles in, this one carries the mark. */
const pageNonce = (): string | undefined =>
  [...document.querySelectorAll<HTMLElement>('script, style')].find(({ nonce }) => nonce)?.nonce || undefined;
