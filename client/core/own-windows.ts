/** Opens a feature in a window of its own; false when no window took it and the caller must show it in the page. */
export function openOwnWindow(_key: string, _params: Record<string, string> = {}, _nameSuffix = ''): boolean {
  return false;
}

export function openMessagesWindow(): void {}

export function openComposeWindow(_mode: 'new' | 'reply' | 'replyAll' | 'forward' = 'new'): void {}
