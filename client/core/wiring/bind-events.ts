import { wireAll } from './rows.ts';

/** Connects every control of the page to what it does, once. The first failure is thrown at the end, when all the others are wired. */
export function bindEvents(): void {
  const failures: unknown[] = [];
  wireAll((failure) => failures.push(failure));
  if (failures.length > 0) throw failures[0];
}
