// The folder window by keyboard: one Tab reaches the items, arrows go through them and from column to column.
import { $ } from '../dom.ts';
import { isWithin } from '../rules/cloud-entry.ts';
import { cloudActions } from './actions.ts';
import { cloud, showsColumns } from './cloud.ts';
import { entryOf } from './item.ts';
import { openCloudMenu } from './menu.ts';
import { itemAt, lastItem } from './rows.ts';

export function installCloudKeys(): void {
  const area = $('#cloudItems');
  const opens = (within: ParentNode = area): HTMLElement[] => [...within.querySelectorAll<HTMLElement>('.cloud-open')];
  let reached: HTMLElement | undefined;
  const reach = (open: HTMLElement | undefined): void => {
    if (reached) reached.tabIndex = -1;
    reached = open;
    if (open) open.tabIndex = 0;
  };
  let hasFocus = false;
  document.addEventListener('focusin', ({ target }) => {
    hasFocus = area.contains(target as Node);
  });
  // Whatever was drawn again, one of the items can be reached, and the keyboard goes on beside the one that went.
  new MutationObserver((changes) => {
    if (reached?.isConnected) return;
    const gone = changes.find(({ removedNodes }) => [...removedNodes].some((node) => node.contains(reached ?? null)));
    const siblings = [gone?.nextSibling, gone?.previousSibling];
    const beside = siblings.find((node): node is Element => node instanceof Element && area.contains(node));
    // Whoever gives up a new name goes on at the old one.
    const next = (cloud.renamed && itemAt(area, cloud.renamed)) || beside?.closest('.cloud-item') || beside;
    cloud.renamed = undefined;
    reach(next?.querySelector<HTMLElement>('.cloud-open') ?? opens()[0]);
    if (hasFocus && document.activeElement === document.body) reached?.focus({ preventScroll: true });
  }).observe(area, { childList: true, subtree: true });
  reach(opens()[0]);

  area.addEventListener('focusin', ({ target }) => {
    const open = (target as Element).closest<HTMLElement>('.cloud-item')?.querySelector<HTMLElement>('.cloud-open');
    if (open) reach(open);
  });
  area.addEventListener('keydown', (event) => {
    const open = event.target as HTMLElement;
    if (!open.matches('.cloud-open') || event.ctrlKey || event.metaKey || event.altKey) return;
    const item = open.closest<HTMLElement>('.cloud-item')!;
    const next = nextOf(event.key, item, open);
    if (next) {
      event.preventDefault();
      next.focus({ preventScroll: true });
      next.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    } else if (event.key === 'Enter' || event.key === ' ') {
      event.preventDefault();
      open.click();
    } else if (event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)) {
      event.preventDefault();
      openCloudMenu(open, cloudActions(entryOf(item), open));
    } else if (event.key === 'ArrowRight' && showsColumns() && item.matches('.is-folder')) {
      event.preventDefault();
      open.click();
    }
  });

  function nextOf(key: string, item: HTMLElement, open: HTMLElement): HTMLElement | undefined {
    const column = item.closest('.cloud-column, .cloud-flat')!;
    const all = opens(column);
    const at = all.indexOf(open);
    const isTiles = !!item.closest('.is-icons');
    const line = isTiles
      ? Math.max(
          1,
          all.findIndex((one) => one.getBoundingClientRect().top > all[0]!.getBoundingClientRect().top),
        )
      : 1;
    if (key === 'ArrowDown') return all[Math.min(all.length - 1, at + line)];
    if (key === 'ArrowUp') return all[Math.max(0, at - line)];
    if (key === 'Home') return all[0];
    if (key === 'End') return lastItem(column)?.querySelector<HTMLElement>('.cloud-open') ?? undefined;
    if (isTiles) return { ArrowRight: all[at + 1], ArrowLeft: all[at - 1] }[key];
    if (!showsColumns()) return undefined;
    if (key === 'ArrowLeft') return column.previousElementSibling?.querySelector<HTMLElement>('.is-open > .cloud-open') ?? undefined;
    const { path } = item.dataset;
    const beside = column.nextElementSibling as HTMLElement | null;
    // The folder stands open beside this column already.
    return key === 'ArrowRight' && beside?.dataset.folder && path && isWithin(beside.dataset.folder, path) ? opens(beside)[0] : undefined;
  }
}
