// The record that a tab's box shows. A new one has no id until its first save is answered, and by then somebody may have opened another one:
// so whatever is saved, sent or said of it asks here which one it is by now.
import { isEditable } from '#exchange/rules/listing-records.ts';
import { closedMeanwhile, closing } from '#page/forms/closed-meanwhile.ts';
import { api, changeOnce } from './api.ts';
import { keptRequest } from './kept-fields.ts';
import { goOnWith, page } from './page.ts';
import { draftKey } from './rules/drafts.ts';
import type { TabRead } from './tab-reads.ts';

interface Listed {
  id: string;
  no: number;
  status: string;
  updatedAt: string;
}

interface Records {
  mine: readonly Listed[];
  /** Those that wait for a decision. */
  review: readonly Listed[];
  /** The one that was saved. */
  open?: string;
  /** What came of requests for a new one, by their ids. */
  made?: Readonly<Record<string, string | null>>;
}

interface ShownRecord<Answer> {
  /** For the form of a new one, whose draft keeps it. */
  request: HTMLElement | undefined;
  /** A part that takes no more words while the record is on its way to a decision, or from there. */
  closing<Part extends HTMLElement>(part: Part): Part;
  closedMeanwhile(work: () => Promise<unknown>): Promise<void>;
  /** One line speaks for all records of a tab: what it says of another than the open one begins with that one's number. */
  about(): string;
  save(body: object): Promise<void>;
  /** Saves it, and hands it to those who decide. */
  submit(body: object): Promise<void>;
  /** Its first save may have arrived though no answer came. */
  isMade(): boolean;
  /** The same of its submission. */
  isSubmitted(): boolean;
  /** Changes something that belongs to it, such as a paper. */
  send(path: string, body: object, method?: string): Promise<Answer>;
  /** Takes it a step further. After the record has come back, the same step is another one. */
  takeStep(path: string, body?: object): Promise<Answer>;
}

export function shownRecord<Answer extends Records>(
  tab: string,
  address: string,
  read: TabRead<Answer>,
  record: Listed | undefined,
): ShownRecord<Answer> {
  /** Under which the page has it open. */
  let id = record?.id ?? page.state.open[tab] ?? '';
  /** Under which the server has it. */
  let made = record?.id ?? '';
  const request = keptRequest();

  const listed = (): readonly Listed[] => {
    const known = read.get();
    return known && !('error' in known) ? [...known.mine, ...known.review] : [];
  };
  const stepNow = (): string => draftKey(tab, id);
  const change = (path: string, body: object, method?: string, updatedAt?: string): Promise<Answer> =>
    read.change(() => changeOnce<Answer>(`${address}/${encodeURIComponent(id)}/${path}`, body, method, updatedAt));
  const takeStep = (path: string, body: object = {}): Promise<Answer> =>
    change(path, body, 'POST', listed().find((one) => one.id === id)?.updatedAt);

  /** It is made once, however often its answer is lost and its box is drawn; what was written since then is saved in it. */
  async function keep(body: object): Promise<Answer> {
    if (!made) {
      const wasSent = !!request.field.value;
      const answer = await api<Answer>(address, { ...body, requestId: request.of() }, 'POST', { step: stepNow() });
      made = answer.open ?? '';
      if (!wasSent) return answer;
    }
    return api<Answer>(`${address}/${encodeURIComponent(made)}`, body, 'PUT');
  }
  async function save(body: object): Promise<void> {
    await read.change(() => keep(body));
    const before = id;
    id = made;
    goOnWith(tab, before, id);
  }

  return {
    request: record ? undefined : request.field,
    closing: (part) => closing(stepNow(), part),
    closedMeanwhile: (work) => closedMeanwhile(stepNow, work),
    about() {
      if ((page.state.open[tab] ?? '') === id) return '';
      // One that was sent back is in the lawyers' list no more.
      const no = record?.no ?? listed().find((one) => one.id === id)?.no;
      return no ? `No. ${no}: ` : 'The new one: ';
    },
    save,
    submit: (body) =>
      closedMeanwhile(stepNow, async () => {
        await save(body);
        await takeStep('submit');
      }),
    isMade: () => !!made || !!(read.get() as Partial<Records> | undefined)?.made?.[request.field.value],
    // A new one is sent only once its first save was answered.
    isSubmitted: () => listed().some((one) => one.id === made && !isEditable(one.status)),
    send: (path, body, method) => change(path, body, method),
    takeStep,
  };
}
