import { roomFinder } from '#page/dom.ts';

export const $ = roomFinder<'composer'>();
