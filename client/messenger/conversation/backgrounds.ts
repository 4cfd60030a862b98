// What lies behind the chats follows the active mailbox.
import type { Picker } from '#backgrounds/services.ts';
import { services } from '#page/services.ts';
import type { MessengerServices } from '../services.ts';

let appearance: Picker | undefined;

export const followMailbox = (): void => appearance?.refreshOwner();

export function bringBackgrounds(given: MessengerServices): void {
  services.backgrounds?.bindMemberAppearance(given).then(
    (picker) => {
      appearance = picker;
    },
    () => given.toast('Backgrounds could not be loaded.', 'error'),
  );
}
