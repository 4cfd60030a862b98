import type { MessengerServices } from '#messenger/services.ts';
import type { Picker } from './picker.ts';

export type { Picker } from './picker.ts';

interface Backgrounds {
  /** Paints the background behind a member's chats and keeps it, and adds its choice to the panel of the own picture. */
  bindMemberAppearance(services: Pick<MessengerServices, '$' | 'api' | 'state'>): Promise<Picker>;
}

declare module '#page/services.ts' {
  interface Services {
    backgrounds: Backgrounds;
  }
}
