// The page as the wall of an office room: the room has the name field and the buttons, and is told whether the call is live.
import { shownName } from '../rules/call-inputs.ts';
import { call } from './call.ts';
import { stopMedia } from './devices.ts';
import { $ } from './dom.ts';

export function installWall({ join, leave }: { join(): unknown; leave(): unknown }): void {
  document.documentElement.classList.add('conference-wall-mode');
  const room = $('#room');
  const tellRoom = (): void => {
    try {
      parent.postMessage({ source: 'zunt-wall', type: 'live', live: !room.hidden }, location.origin);
    } catch {
      // The room's page has gone.
    }
  };
  addEventListener('message', ({ origin, source, data }: MessageEvent<{ source?: string; type?: string; name?: unknown } | null>) => {
    if (origin !== location.origin || source !== parent || data?.source !== 'zunt-room') return;
    if (data.type === 'join' && !call.mesh && !$('#join').disabled) {
      $('#guestName').value = shownName(String(data.name ?? ''));
      join();
    }
    if (data.type === 'leave') (call.mesh ? leave : stopMedia)();
  });
  new MutationObserver(tellRoom).observe(room, { attributeFilter: ['hidden'] });
  tellRoom();
}
