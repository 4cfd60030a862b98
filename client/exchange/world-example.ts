// Stands in for the provider of the world's markets: reads the settings between its own tags as the provider does, and draws example
// figures that are the same all day.
interface Settings {
  tabs: { title: string; symbols: { s: string; d?: string }[] }[];
}

const script = document.currentScript as HTMLScriptElement;
const { tabs } = JSON.parse(script.textContent || '{"tabs":[]}') as Settings;

/** Between -2 and 2 per cent, from the symbol and the day. */
function changeOf(symbol: string): number {
  let value = 17;
  for (const character of symbol + new Date().toISOString().slice(0, 10)) value = (value * 131 + character.charCodeAt(0)) % 100_003;
  return (value % 401) / 100 - 2;
}

const element = (tag: string, className: string, ...children: (Node | string)[]): HTMLElement => {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...children);
  return made;
};

script.after(
  element(
    'div',
    'xc-world-groups',
    ...tabs.map(({ title, symbols }) =>
      element(
        'section',
        '',
        element('h3', '', title),
        ...symbols.map(({ s, d }) => {
          const change = changeOf(s);
          const words = `${change > 0 ? '+' : ''}${change.toFixed(2)}%`;
          return element('p', '', element('span', '', d ?? s), element('strong', change > 0 ? 'up' : change < 0 ? 'down' : '', words));
        }),
      ),
    ),
    element('p', 'quiet', 'Example figures'),
  ),
);
