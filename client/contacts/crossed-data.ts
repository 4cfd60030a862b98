// How much lies between the members: conversations, places in groups, cards. Only the administrator's window shows it.
import { api } from '#page/asking/api.ts';
import { APP_EMBED, launchQuery } from '#page/page-flags.ts';
import { $ } from './dom.ts';

interface Counts {
  conversations: number;
  groupPlaces: number;
  contactCards: number;
}

export async function loadCrossedData(): Promise<void> {
  if (APP_EMBED !== 'contacts' || launchQuery.get('as') !== 'admin') return;
  const answer = await api<Counts & { deleted?: Counts }>('/api/crossed-data').catch(() => undefined);
  $('#contactCrossed').hidden = !answer;
  if (!answer) return;
  const { conversations, groupPlaces, contactCards } = answer.deleted ?? answer;
  const counts = `${conversations} conversations · ${groupPlaces} group places · ${contactCards} contact cards`;
  $('#contactCrossedCounts').textContent = answer.deleted ? `Deleted: ${counts}` : counts;
}
