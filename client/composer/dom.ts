export { $, $$ } from '#page/dom.ts';
