import { state } from './state.ts';

/** Shows one view of the page. */
export function showView(name: string): void {
  state.view = name;
}
