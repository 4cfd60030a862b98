import { localDateTimeValue } from './format.ts';

/** The day it is here: a company's books and papers go by it. */
export const today = (): string => localDateTimeValue(new Date()).slice(0, 10);
/** Tells it to the server. */
export const thisDay = (): Record<string, string> => ({ 'X-Day': today() });
