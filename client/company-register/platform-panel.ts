// What the platform is, told beside the crew. All of it is the administration's text.
import { h } from '#ui/h.ts';
import { page } from './page.ts';

const paragraphs = (texts: readonly string[] = []): HTMLElement[] => texts.map((text) => h('p', {}, text));
const marked = (text: string | undefined): HTMLElement | undefined => (text ? h('p', { class: 'is-marked' }, text) : undefined);
const quote = (text: string): HTMLElement => h('blockquote', {}, text);

export function platformPanel(): HTMLElement {
  const { kicker, lead, title, subtitle, claim, vision, ecosystems, master, philosophy, closing } = page.config.platform;
  return h(
    'aside',
    { class: 'panel xr-platform', 'aria-label': title, tabindex: 0 },
    h('p', { class: 'kicker' }, kicker),
    h('p', { class: 'lead' }, lead),
    h('h3', {}, title),
    h('p', {}, subtitle),
    h('p', { class: 'claim' }, claim),
    h('h4', {}, vision.heading),
    quote(vision.lead),
    paragraphs(vision.text),
    marked(vision.highlight),
    paragraphs(vision.more),
    marked(vision.statement),
    vision.close && h('p', {}, vision.close),
    ecosystems.flatMap(({ number, name, lead: first, text, solutions, close }) => [
      h('header', {}, h('strong', {}, number), h('span', {}, `Ecosystem ${number}`), h('h4', {}, name)),
      quote(first),
      ...paragraphs(text),
      ...solutions.flatMap((solution) => [
        h('h5', {}, `Solution ${solution.number} ${solution.name}`),
        ...paragraphs(solution.text),
        marked(solution.highlight),
        ...paragraphs(solution.after),
      ]),
      marked(close),
    ]),
    h('h4', {}, master.heading),
    quote(master.lead),
    h(
      'ol',
      {},
      master.journey.map((step) => h('li', {}, step)),
    ),
    paragraphs(master.text),
    h('h4', {}, philosophy.heading),
    h(
      'ul',
      {},
      philosophy.lines.map((line) => h('li', {}, line)),
    ),
    h('p', { class: 'closing' }, h('strong', {}, title), ` ${closing}`),
  );
}
