// Several people can use one device. What it keeps of somebody has them in its name, behind what the name begins with.
import { state } from '../state.ts';

/** `beginning` ends with a colon. */
export const ownKey = (beginning: string): string => `${beginning}${state.identity?.id ?? ''}:`;
