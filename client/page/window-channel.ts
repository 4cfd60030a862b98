// The windows of one browser share no memory; this is how those of the main client tell each other what changed.
import { openChannel } from '#windows/channel.ts';

/** Each room adds what its windows tell each other, in its `services.ts`. */
export interface WindowNews {
  /** A record that several windows may show was saved; `record` names it, such as `contact/12`. Who shows it reads it anew. */
  'record-saved': { record: string };
  /** Something to tell the person in the full client, since the window that says it closes. A duration of 0 stays until it is sent away. */
  notice: { message: string; error?: true; duration?: number };
}

const channel = openChannel<object, { type?: unknown }>('zunt-windows');

/** Tells every other window. Where windows cannot talk, nothing happens. */
export function tellOtherWindows<Type extends keyof WindowNews>(type: Type, detail: WindowNews[Type] = {} as WindowNews[Type]): void {
  channel.tell({ type, ...detail });
}

/** Whoever may go before the page does gives a signal that ends it. */
export function hearOtherWindows<Type extends keyof WindowNews>(
  type: Type,
  heard: (news: WindowNews[Type]) => unknown,
  until: { signal?: AbortSignal } = {},
): void {
  channel.hear((news) => news?.type === type && heard(news as unknown as WindowNews[Type]), until);
}
