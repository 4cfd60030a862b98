// Where somebody wrote when they turned to him. With his panel closed they write on there.
import { isInSight } from '#ui/in-sight.ts';
import { fieldInUse, inUse } from '#windows/keyboard/keyboard.ts';
import { giveBackKeyboard } from '#windows/keyboard/writing-on.ts';

let field: HTMLElement | undefined;
let caret: Range | undefined;
let line: Node | undefined;

export function rememberWriting(): void {
  field = fieldInUse();
  const selection = field?.isContentEditable ? field.ownerDocument.getSelection() : undefined;
  caret = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;
  line = caret?.startContainer;
}

/** Whoever wrote elsewhere beside his open panel, and presses into it again, goes back there. */
export function rememberLatest({ currentTarget }: Event): void {
  const now = inUse();
  if (now && !(currentTarget as Element).contains(now)) rememberWriting();
}

/** Another window lies over it. */
export const forgetWriting = (): void => {
  field = undefined;
};

export function writeOn(): void {
  // A phone's keyboard stays away.
  if (!field || !isInSight(field) || matchMedia('(pointer: coarse)').matches) return;
  giveBackKeyboard(field);
  if (!caret) return;
  const selection = field.ownerDocument.getSelection()!;
  selection.removeAllRanges();
  // He may have written the text anew meanwhile.
  if (!line?.isConnected) {
    caret.selectNodeContents(field);
    caret.collapse();
  }
  selection.addRange(caret);
}
