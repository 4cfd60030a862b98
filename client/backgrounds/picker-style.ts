// The dialog stands in a shadow root, where the page's sheets do not reach it; the page's tokens do.
import { SCENE_STYLE } from './scenes.ts';

export const PICKER_STYLE = `${SCENE_STYLE}
  * { box-sizing: border-box; }
  [hidden] { display: none !important; }
  dialog { margin: auto; padding: 0; border: 0; border-radius: var(--r-lg); background: var(--surface); color: var(--ink); font-family: var(--font); font-size: var(--text-md); line-height: 1.5; box-shadow: var(--e3); }
  dialog::backdrop { background: rgb(32 20 24 / 0.34); }
  .backgrounds { width: min(34rem, 100vw - 1rem); height: max-content; max-height: calc(100dvh - 1rem); overflow: hidden auto; overscroll-behavior: contain; scrollbar-width: thin; }
  h2 { flex: 1; margin: 0; font-size: var(--text-lg); font-weight: 650; line-height: 1.3; }
  p { margin: 0; }
  :focus-visible { outline: 2px solid var(--accent); outline-offset: 2px; }
  header { position: sticky; z-index: 2; top: 0; padding: var(--s2) var(--s3); background: var(--surface); }
  .title { display: flex; align-items: center; min-height: 48px; padding-left: var(--s1); }
  .sources { display: grid; grid-template-columns: repeat(3, auto); gap: var(--s2); padding-block: var(--s1) var(--s2); }
  .sources > .glass-control { gap: 5px; padding: 0 6px; }

  .glass-control { position: relative; display: inline-flex; align-items: center; justify-content: center; gap: 6px; min-width: 44px; min-height: 44px; padding: 0 var(--s3); border: 1px solid var(--line-strong); border-radius: var(--r-full); background: var(--surface); color: var(--ink); font: inherit; font-size: var(--text-sm); font-weight: 600; cursor: pointer; overflow: hidden; }
  /* The light that follows the pointer */
  .glass-control::before { content: ""; position: absolute; inset: 0; background: radial-gradient(46px 30px ellipse at var(--light-x, 50%) var(--light-y, 0%), rgb(127 23 42 / 0.12), transparent); opacity: 0; pointer-events: none; transition: opacity var(--fast); }
  .glass-control:hover::before { opacity: 1; }
  .glass-control:disabled { opacity: 0.4; cursor: default; }
  .glass-control > .ink { position: relative; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
  .icon { flex: none; width: 18px; height: 18px; fill: none; stroke: currentColor; stroke-width: 1.75; stroke-linecap: round; stroke-linejoin: round; }
  :is(.is-close, .is-text) { border-color: transparent; background: none; }
  .is-text { color: var(--accent); }
  .is-text[aria-pressed="true"] { background: var(--accent-soft); }
  .is-primary { border-color: var(--accent); background: var(--accent); color: var(--on-accent); }
  .is-close { padding: 0; }
  .is-close > .ink, .is-hide > .ink { width: 16px; height: 16px; background: linear-gradient(currentColor 0 0) center / 100% 1.75px no-repeat, linear-gradient(currentColor 0 0) center / 1.75px 100% no-repeat; rotate: 45deg; }

  .bar { display: flex; flex-wrap: wrap; align-items: center; min-height: 44px; padding-inline: var(--s4) var(--s1); }
  .bar > strong { flex: 1; font-size: var(--text-sm); font-weight: 620; }
  .bar > .is-restore { margin-left: auto; }
  .cards { display: grid; grid-template-columns: repeat(3, minmax(0, 1fr)); gap: var(--s2); margin: 0; padding: var(--s1) var(--s3) var(--s4); list-style: none; }
  .cards > li { position: relative; z-index: 0; aspect-ratio: 3 / 4; }
  .card { position: relative; z-index: 0; display: block; width: 100%; height: 100%; padding: 0; border: 0; border-radius: var(--r-md); background: #2b3a55; overflow: hidden; cursor: pointer; }
  .card > img { display: block; width: 100%; height: 100%; object-fit: cover; }
  .card > .chatixo-atmosphere { z-index: 1; }
  .card[aria-pressed="true"] { outline: 3px solid var(--accent); outline-offset: 2px; }
  .card[aria-pressed="true"]::after { content: ""; position: absolute; z-index: 2; left: 8px; bottom: 8px; width: 24px; height: 24px; border-radius: 50%; background: var(--accent) url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' fill='none' stroke='white' stroke-width='3' stroke-linecap='round' stroke-linejoin='round'%3E%3Cpath d='m5 12.500 4.500 4.500L19 7.500'/%3E%3C/svg%3E") center / 15px no-repeat; }
  .card:focus-visible { outline: 3px solid var(--ink); }
  .backgrounds[open]:not([data-paused]) .card:is(:focus-visible, :active, [aria-pressed="true"]) { --scene-play: running; }
  @media (hover: hover) and (pointer: fine) { .backgrounds[open]:not([data-paused]) .card:hover { --scene-play: running; } }
  @media (prefers-reduced-motion: no-preference) {
    .card[data-scene] > img { transition: transform 220ms var(--ease); }
    .card[data-scene]:is(:hover, :active, :focus-visible) > img { transform: perspective(460px) rotateX(calc(var(--scene-y, 0) * -2.7deg)) rotateY(calc(var(--scene-x, 0) * 3.5deg)) translate(calc(var(--scene-x, 0) * -2px), calc(var(--scene-y, 0) * -2px)) scale(1.075); }
  }

  /* A small lens, through which the card shows, in room for a finger */
  .is-hide { position: absolute; z-index: 3; top: 0; right: 0; padding: 0; border: 0; background: none; color: #fff; }
  .is-hide::before { inset: 10px; border-radius: 50%; background: linear-gradient(rgb(24 20 24 / 0.66) 0 0), var(--card-art) calc(100% + var(--bend-x, 0px)) var(--bend-y, 0px) / 112px 149px; box-shadow: inset 0 0 0 1px rgb(255 255 255 / 0.3); opacity: 1; }
  .is-hide > .ink { width: 11px; height: 11px; }

  .cloud { padding: var(--s1) var(--s3) var(--s4); }
  .cloud-head { display: flex; gap: var(--s2); margin-bottom: var(--s3); }
  input:not([type="file"]) { flex: 1; min-width: 0; min-height: 44px; padding: 0 var(--s3); border: 1px solid var(--line-strong); border-radius: var(--r-full); background: var(--surface); color: inherit; font: inherit; font-size: max(16px, var(--text-md)); }
  .cloud > ul { padding: 0; }
  .cloud .card { background: var(--line); }
  .status:not(:empty) { position: sticky; bottom: 0; z-index: 2; padding: var(--s3) var(--s4); border-top: 1px solid var(--line); background: var(--surface); color: var(--ink-soft); font-size: var(--text-sm); }

  .confirm { width: min(23rem, 100vw - 2rem); padding: var(--s5); }
  .confirm > p { margin: var(--s2) 0 var(--s5); color: var(--ink-soft); }
  .confirm > div { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: var(--s2); }
  @media (max-height: 429px) { header { position: static; } }
  @media (forced-colors: active) {
    .glass-control { border: 1px solid ButtonBorder; background: ButtonFace; }
    .glass-control::before { display: none; }
    .card[aria-pressed="true"] { outline: none; border: 3px solid Highlight; }
  }
`;
