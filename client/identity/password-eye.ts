// Every password field of a page gets a control that shows what was typed, wherever and whenever the field appears.
import { watchPage } from '#ui/watch-page.ts';
import { writePast } from '#windows/keyboard/write-past.ts';

const eyes = new WeakMap<HTMLInputElement, HTMLButtonElement>();

/** Once a page, whichever script brings it first. */
export function installPasswordEye(): void {
  if (window.zuntPasswordEye) return;
  window.zuntPasswordEye = {
    show: showPassword,
    scan: () => addEyes(document.querySelectorAll<HTMLInputElement>('input[type="password"]')),
  };
  // A field tells its size once it is drawn: at once, or when the dialog around it opens.
  const drawn = new ResizeObserver((entries) => {
    const fields = entries.map(({ target }) => target as HTMLInputElement);
    addEyes(fields);
    for (const field of fields) if (eyes.has(field)) drawn.unobserve(field);
  });
  watchPage('input[type="password"]', (field) => drawn.observe(field));
}

function showPassword(field: HTMLInputElement | null | undefined, on: boolean): void {
  if (!field) return;
  keepAsTyped(field);
  field.type = on ? 'text' : 'password';
  // One that was shown before it had its eye gets it now.
  addEyes([field]);
  paint(field);
}

/** No keyboard alters a password while it is typed. */
function keepAsTyped(field: HTMLInputElement): void {
  field.autocapitalize = 'none';
  field.setAttribute('autocorrect', 'off');
  field.spellcheck = false;
}

function addEyes(fields: Iterable<HTMLInputElement>): void {
  const wanted = [...fields].filter((field) => field.type === 'password' && !eyes.has(field) && field.getClientRects().length > 0);
  // All are measured before the first is moved.
  const measured = wanted.flatMap((field) => {
    keepAsTyped(field);
    const own = field.nextElementSibling;
    if (own instanceof HTMLButtonElement && /password/i.test(own.getAttribute('aria-label') ?? '')) {
      eyes.set(field, own);
      return [];
    }
    return field.parentElement ? [{ field, frame: frameStyle(field, field.parentElement) }] : [];
  });
  for (const { field, frame } of measured) addEye(field, frame);
}

type Styles = Record<string, string>;

/** The frame takes the field's place in its line. */
function frameStyle(field: HTMLInputElement, parent: HTMLElement): Styles {
  const own = getComputedStyle(field);
  const around = getComputedStyle(parent);
  const inRow = around.display.endsWith('flex') && around.flexDirection.startsWith('row');
  const room = parent.clientWidth - Number.parseFloat(around.paddingLeft) - Number.parseFloat(around.paddingRight);
  const fills = inRow || field.offsetWidth >= room - 2;
  return {
    position: 'relative',
    display: fills ? 'block' : 'inline-block',
    width: fills ? '100%' : `${field.offsetWidth}px`,
    'max-width': '100%',
    margin: `${own.marginTop} ${own.marginRight} ${own.marginBottom} ${own.marginLeft}`,
    'vertical-align': own.verticalAlign,
    ...(inRow && { flex: `${own.flexGrow} ${own.flexShrink} ${own.flexBasis}`, 'align-self': own.alignSelf, 'min-width': '0' }),
  };
}

const FIELD: Styles = { display: 'block', 'box-sizing': 'border-box', width: '100%', margin: '0', 'padding-right': '42px' };
const EYE: Styles = {
  position: 'absolute',
  top: '50%',
  right: '5px',
  transform: 'translateY(-50%)',
  display: 'grid',
  'place-items': 'center',
  width: '32px',
  height: '32px',
  'min-height': '0',
  margin: '0',
  padding: '0',
  border: '0',
  background: 'none',
  opacity: '0.75',
  cursor: 'pointer',
};

/** No rule of the page undoes these. */
function dress(element: HTMLElement, styles: Styles): void {
  for (const [name, value] of Object.entries(styles)) element.style.setProperty(name, value, 'important');
}

function addEye(field: HTMLInputElement, style: Styles): void {
  const hadFocus = field === document.activeElement;
  const frame = document.createElement('span');
  frame.setAttribute('data-password-eye-field', '');
  dress(frame, style);
  const eye = document.createElement('button');
  eye.type = 'button';
  eye.setAttribute('data-password-eye', '');
  dress(eye, { ...EYE, color: getComputedStyle(field).color });
  eye.innerHTML =
    '<svg width="20" height="20" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="M2 12c2.2-4.4 5.8-6.7 10-6.7S19.8 7.6 22 12c-2.2 4.4-5.8 6.7-10 6.7S4.2 16.4 2 12Z"/><circle cx="12" cy="12" r="3"/><path d="M3 3l18 18"/></svg>';
  // The press leaves the caret, and a phone's keyboard, where they are.
  eye.addEventListener('mousedown', (press) => press.preventDefault());
  eye.addEventListener('click', (press) => {
    press.preventDefault();
    press.stopPropagation();
    const { selectionStart, selectionEnd } = field;
    showPassword(field, field.type === 'password');
    field.focus();
    field.setSelectionRange(selectionStart, selectionEnd);
  });
  writePast(eye);
  field.replaceWith(frame);
  frame.append(field, eye);
  dress(field, FIELD);
  eyes.set(field, eye);
  paint(field);
  if (hadFocus) field.focus();
}

function paint(field: HTMLInputElement): void {
  const eye = eyes.get(field);
  if (!eye?.hasAttribute('data-password-eye')) return;
  const shown = field.type !== 'password';
  const words = shown ? 'Hide password' : 'Show password';
  eye.title = words;
  eye.setAttribute('aria-label', words);
  eye.setAttribute('aria-pressed', String(shown));
  eye.querySelector<SVGElement>('path:last-child')!.style.display = shown ? '' : 'none';
}
