import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';

const maker = onFirstUse(() => import('./maker.ts'));
services.cardMaker = { openCardMaker: async (given) => (await maker()).openCardMaker(given) };
