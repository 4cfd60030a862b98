// For administrators: who may use the bond team's tools.
import './memberships.css';
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { AGAIN_AFTER, soonHeard } from '#page/sending/request-ids.ts';
import { retry } from '#page/waiting/retry.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { goOnAt } from '#windows/keyboard/keep-focus.ts';
import { $ } from './dom.ts';
import type { BondTeamMember } from './rules/records.ts';

const BOND_TEAM_API = '/admin/api/bond/team';
const PAUSE_MS = 250;
const reads = newest();

/** Of two searches the one that was typed last is shown. */
export async function loadBondTeam(): Promise<void> {
  const isWanted = reads();
  const query = $('#bondTeamSearch').value.trim();
  try {
    const { members } = await api<{ members: BondTeamMember[] }>(`${BOND_TEAM_API}?q=${encodeURIComponent(query)}`);
    if (isWanted()) renderBondTeam(members, query);
  } catch (failure) {
    if (isWanted()) $('#bondTeamState').textContent = (failure as Error).message;
  }
}

let timer: ReturnType<typeof setTimeout> | undefined;
export function searchSoon(): void {
  clearTimeout(timer);
  timer = setTimeout(() => void loadBondTeam(), PAUSE_MS);
}

function renderBondTeam(members: readonly BondTeamMember[], query: string): void {
  const count = members.filter(({ access }) => access).length;
  $('#bondTeamState').textContent = members.length ? `${count} with access` : query ? 'No mailbox found.' : 'Search a team member.';
  drawList($('#bondTeamList'), members, {
    key: ({ profileId }) => profileId,
    mark: (member) => JSON.stringify(member),
    draw: memberRow,
  });
}

function memberRow({ profileId, name, email, access, blocked }: BondTeamMember): HTMLElement {
  const state = access ? 'Access' : blocked ? 'Blocked' : 'No access';
  const button = h('button', { class: 'button', type: 'button' }, access ? 'Block' : 'Give access');
  button.addEventListener('click', async () => {
    // The row is drawn anew, with the other button.
    goOnAt(() => $('#bondTeamList').querySelector(`[data-key="${CSS.escape(profileId)}"] button`));
    setLoading(button, true);
    try {
      const body = JSON.stringify({ access: !access });
      await retry(() => api(`${BOND_TEAM_API}/${encodeURIComponent(profileId)}`, { method: 'PUT', body, signal: soonHeard() }), {
        waits: AGAIN_AFTER,
      });
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
    await loadBondTeam();
    setLoading(button, false);
  });
  return h(
    'div',
    { class: 'membership-row', 'data-key': profileId },
    h('i', { class: `membership-light${access ? ' is-on' : ''}`, role: 'img', title: state, 'aria-label': state }),
    h('p', {}, h('strong', {}, name), h('small', {}, email)),
    button,
  );
}
