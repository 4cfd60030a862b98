import { roomFinder } from '#page/dom.ts';

export { $$ } from '#page/dom.ts';
export const $ = roomFinder<'composer'>();
