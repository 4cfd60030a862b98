import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';

const member = onFirstUse(() => import('./member.ts'));
services.backgrounds = { bindMemberAppearance: async (given) => (await member()).bindMemberAppearance(given) };
