// A company's books go by the day of whoever writes them.
import type { Asked } from '../../base/platform.ts';
import { isDay } from '../../base/requests/is-day.ts';

const HOUR = 3600_000;
const dayAt = (time: number): string => new Date(time).toISOString().slice(0, 10);

export const today = (): string => dayAt(Date.now());

/** Their page says which day it is there. Nowhere is it more than twelve hours behind, or fourteen ahead. */
export function dayOfAsked(asked: Asked): string {
  const said = asked.req.header('X-Day') ?? asked.req.query('day') ?? '';
  const isThere = isDay(said) && said >= dayAt(Date.now() - 12 * HOUR) && said <= dayAt(Date.now() + 14 * HOUR);
  return isThere ? said : today();
}
