// Other windows of the platform say when the shop's products or its repository changed.
import { hub } from './hub.ts';

const NEWS: Record<string, readonly string[]> = {
  'zunt-shop-builder': ['repository'],
  'zunt-admin-windows': ['product-changed', 'product-deleted', 'carousels-changed'],
};

export function followNews(): void {
  if (!('BroadcastChannel' in window)) return;
  for (const [name, kinds] of Object.entries(NEWS)) {
    new BroadcastChannel(name).addEventListener('message', ({ data }) => {
      if (kinds.includes(data?.type)) void hub.readRepository?.();
    });
  }
}
