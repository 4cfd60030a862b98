import { recall } from '#page/device-storage.ts';
import { onFirstUse } from '#page/on-first-use.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { TEXT_SIZE_KEY } from './keys.ts';
import { textPercent } from './rules/sizes.ts';

const layer = onFirstUse(() => import('./chat-ixo.ts'));

services.chatIxo = { installChatIxo: async (given) => (await layer()).installChatIxo(given) };

// The first message already stands in the chosen size.
const size = recall(TEXT_SIZE_KEY);
if (CHAT_WINDOW && size) document.body.style.setProperty('--cix-size', String(textPercent(size) / 100));
