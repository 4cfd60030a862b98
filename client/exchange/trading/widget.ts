// The markets outside come from a provider: a script for each kind of widget, which reads its settings between its own tags.
import { pageData } from '#page/page-data.ts';
import { h } from '#ui/h.ts';

type WidgetKind = 'ticker-tape' | 'advanced-chart' | 'market-overview';

interface WidgetProvider {
  /** The script's address; `{kind}` stands for the widget's. */
  script: string;
  /** The provider's own site. */
  home: string;
}

export const provider = (): WidgetProvider => pageData<{ EX_WIDGETS: WidgetProvider }>().EX_WIDGETS ?? { script: '', home: '' };

/** Starts a widget in a box, once. */
export function mountTvWidget(box: HTMLElement | null, kind: WidgetKind, configuration: object): void {
  if (!box || box.dataset.mounted) return;
  box.dataset.mounted = '1';
  box.replaceChildren(
    h('div', { class: 'tradingview-widget-container__widget' }),
    h('script', { src: provider().script.replace('{kind}', kind), async: true }, JSON.stringify(configuration)),
  );
}
