import { recall } from '#page/device/device-storage.ts';
import { CHAT_WINDOW } from '#page/page-flags.ts';
import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';
import { TEXT_SIZE_KEY } from './keys.ts';
import { textPercent } from './rules/sizes.ts';
import type { ChatIxo } from './services.ts';

const layer = onFirstUse(() => import('./chat-ixo.ts'));

let here: ChatIxo | undefined;
let bring: (helper: ChatIxo) => void;
const brought = new Promise<ChatIxo>((resolve) => {
  bring = resolve;
});

services.chatIxo = {
  async installChatIxo(given) {
    const helper = (await layer()).installChatIxo(given);
    here = helper;
    bring(helper);
    return helper;
  },
  search: async (query) => (await brought).search(query),
  propose(text) {
    here?.propose(text);
    return !!here;
  },
};

// The first message already stands in the chosen size.
const size = recall(TEXT_SIZE_KEY);
if (CHAT_WINDOW && size) document.body.style.setProperty('--cix-size', String(textPercent(size) / 100));
