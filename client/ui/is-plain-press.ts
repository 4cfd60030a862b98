/** Whether a link was simply pressed. With a key held, browsers open it in a tab or window of its own, or save it. */
export const isPlainPress = ({ button, metaKey, ctrlKey, shiftKey, altKey }: MouseEvent): boolean =>
  button === 0 && !(metaKey || ctrlKey || shiftKey || altKey);
