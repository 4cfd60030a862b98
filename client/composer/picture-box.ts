// A picture in the text stands in a box that the caret takes as one character. Its controls are no part of the message.

export const PICTURE_BOX = '.compose-inline-image';
const CONTROLS = '.compose-inline-image-resize, .compose-inline-image-wrap-select, .compose-inline-image-remove';

export function removeControls(root: Element): void {
  for (const control of root.querySelectorAll(CONTROLS)) control.remove();
}
export const isControl = (element: Element): boolean => element.matches(CONTROLS);
