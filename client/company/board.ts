// The Managing Board of a company that was formed here, and its meetings.
import { toast } from '#page/drawing/toast.ts';
import { drawList } from '#ui/draw-list.ts';
import { h } from '#ui/h.ts';
import { action, companyPath, during, full, takeStepAsWritten } from './actions.ts';
import { companyCall } from './calls.ts';
import { drawDocuments } from './documents.ts';
import type { CompanyMeeting, CompanyRecord, Officer } from './rules/records.ts';
import { formationCall, meetingCall } from './rules/steps.ts';
import { frame, ofCompany, type Section, say } from './section.ts';

const drawAgents = (list: HTMLElement, board: readonly Officer[]): void =>
  drawList(list, board, {
    key: ({ aicr }) => aicr,
    mark: (officer) => JSON.stringify(officer),
    draw: ({ title, name, focus }) =>
      h('li', { class: 'company-agent' }, h('small', {}, title), h('strong', {}, name), h('span', {}, focus)),
  });

export function companyBoard(): Section {
  let shown!: CompanyRecord;
  const { node, note } = frame('Managing Board', { name: 'company-board', sandbox: true });
  const agents = h('ul', { class: 'company-agents' });
  const write = action('Write the formation documents', (button) => during(button, () => takeStepAsWritten(() => shown, formationCall)));
  node.append(agents, write);
  return ofCompany(node, (company) => {
    shown = company;
    const { formation, data, board } = company;
    if (!formation) return false;
    say(note, `${formation.zone} · ${data.companyNumber ?? ''} · ${data.institutionStatus ?? ''}`);
    drawAgents(agents, board);
    write.hidden = !!formation.articles && !!formation.resolution;
    return true;
  });
}

/** A meeting that was asked for, and how many there had been. */
interface Asked {
  agenda: string;
  before: number;
}

export function companyMeetings(): Section {
  let shown!: CompanyRecord;
  let asked: Asked | undefined;
  const { node } = frame('Managing Board meetings');
  const agenda = h('textarea', { class: 'input', rows: 3, maxlength: 1200, placeholder: 'What the board decides', 'aria-label': 'Agenda' });
  const settle = ({ agenda: sent }: Asked): void => {
    asked = undefined;
    if (agenda.value === sent) agenda.value = '';
    toast('Minutes written');
  };
  const hold = action('Hold the meeting', async (button) => {
    const typed = agenda.value;
    if (typed.trim().length < 3) return toast('Put what the board decides on the agenda', 'error');
    // Until the list shows it, it is the same meeting, however often its answer is lost.
    const meeting = asked?.agenda === typed ? asked : { agenda: typed, before: shown.meetings.length };
    asked = meeting;
    const { path, body } = meetingCall(typed);
    const call = () => companyCall(companyPath(shown, path), body, 'POST', JSON.stringify(meeting));
    if ((await during(button, call, 'The board is meeting…')) && asked === meeting) settle(meeting);
  });
  const meetings = h('div', { class: 'company-meetings' });
  node.append(h('form', { class: 'company-agenda', 'aria-label': 'Next meeting', 'data-kept-form': '' }, agenda, hold), meetings);
  return ofCompany(node, (company) => {
    shown = company;
    if (!company.formation) return false;
    const sent = asked?.agenda.trim();
    if (asked && company.meetings.slice(asked.before).some((meeting) => meeting.agenda === sent)) settle(asked);
    const newestFirst = company.meetings.toReversed();
    drawList(meetings, newestFirst, { key: ({ id }) => id, mark: () => '', draw: meetingNode });
    newestFirst.forEach(({ id, documentId }, place) => {
      const minutes = company.documents.filter((document) => document.id === documentId);
      const lines = minutes.map((document) => ({ document, key: `minutes:${id}` }));
      drawDocuments(meetings.children[place]!.lastElementChild as HTMLElement, company, lines);
    });
    return true;
  });
}

function meetingNode({ agenda, outcome, at: time, votes }: CompanyMeeting): HTMLElement {
  const carried = outcome === 'carried';
  const result = h('span', { class: `company-outcome${carried ? ' is-carried' : ''}` }, carried ? 'Carried' : 'Not carried');
  return h(
    'article',
    { class: 'company-meeting' },
    h('header', { class: 'company-meeting-head' }, h('strong', {}, agenda), result),
    h('p', { class: 'company-note' }, [full(time), ...votes.map(({ name, vote }) => `${name} ${vote}`)].join(' · ')),
    h('div'),
  );
}
