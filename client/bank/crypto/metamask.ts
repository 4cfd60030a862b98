// What the bank's window "MetaMask connection" shows. Another server can bring a connector in its place, at the same address.
import { h } from '#ui/h.ts';

/** Shows the connection in a window, and gives what ends it. */
export function mount(container: HTMLElement): () => void {
  const words = h('p', {}, 'No wallet is connected on this server.');
  container.replaceChildren(words);
  return () => words.remove();
}
