// Other windows of the platform say when the shop's products or its repository changed.
import { openChannel } from '#windows/channel.ts';
import { hub } from './hub.ts';

const NEWS: Record<string, readonly string[]> = {
  'zunt-shop-builder': ['repository'],
  'zunt-admin-windows': ['product-changed', 'product-deleted', 'carousels-changed'],
};

export function followNews(): void {
  for (const [name, kinds] of Object.entries(NEWS)) {
    openChannel<{ type: string }>(name).hear((data) => {
      if (data && kinds.includes(data.type)) void hub.readRepository?.();
    });
  }
}
