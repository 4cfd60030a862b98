// The world's markets, as an outside provider's widget shows them. It is fetched once somebody comes near.
import { $ } from './dom.ts';
import { h } from './parts.ts';
import { config } from './state.ts';

const NEAR = '300px 0px';

const LOOK = {
  colorTheme: 'dark',
  dateRange: '1D',
  showChart: true,
  locale: 'en',
  width: '100%',
  height: '100%',
  isTransparent: true,
  showSymbolLogo: true,
  showFloatingTooltip: true,
  plotLineColorGrowing: 'rgba(231,194,90,1)',
  plotLineColorFalling: 'rgba(229,96,90,1)',
  gridLineColor: 'rgba(212,175,55,0.06)',
  belowLineFillColorGrowing: 'rgba(231,194,90,0.12)',
  belowLineFillColorFalling: 'rgba(229,96,90,0.12)',
  symbolActiveColor: 'rgba(212,175,55,0.12)',
};

function mountWorld(): void {
  const frame = $('#xcWorldFrame');
  if (!frame || frame.dataset.mounted) return;
  frame.dataset.mounted = '1';
  const tabs = config.world.map(({ title, symbols }) => ({ title, originalTitle: title, symbols }));
  // The provider reads its settings between the tags of its own script.
  frame.append(h('script', { src: frame.dataset.provider, async: true }, JSON.stringify({ ...LOOK, tabs })));
}

export function watchWorld(): void {
  if (typeof IntersectionObserver !== 'function') {
    mountWorld();
    return;
  }
  const observer = new IntersectionObserver(
    (entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      mountWorld();
    },
    { rootMargin: NEAR },
  );
  observer.observe($('#world'));
}
