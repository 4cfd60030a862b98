import { postOnce } from '#identity/request.ts';
import { clearLocalTraces } from '#main/start/locked-out.ts';
import { retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { tellLockedOut } from '#windows/channel.ts';

// Until the server knows that it is done, every page that is opened here begins with this one.
await clearLocalTraces();
await retry(() => postOnce('/auth/device-cleared'), { waits: waitsWithoutEnd() });
tellLockedOut();
location.reload();
