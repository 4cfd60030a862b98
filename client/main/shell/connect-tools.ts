// The Connect panel: this device's WhatsApp number, Signal, and a keypad.
import './connect-tools.css';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { usualCountry } from '#contacts/rules/country-choice.ts';
import { joinPhone, splitPhone } from '#contacts/rules/phone-numbers.ts';
import { phoneWays } from '#contacts/rules/reach.ts';
import { addToPage } from '#page/add-to-page.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { openWhatsApp, openWhatsAppWeb, ownWhatsApp, rememberWhatsApp } from '#page/own-windows/outside.ts';
import { services } from '#page/services.ts';
import { click } from '#page/wiring.ts';
import { h } from '#ui/h.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { bindFloatingPanelDrag } from '#windows/floating/floating-window.ts';
import { bringDialogToFront } from '#windows/floating/window-stack.ts';
import { pagesOnDesk } from '#windows/frames.ts';
import { $ } from '../dom.ts';

const ACTIVATED = 'Activated on this device';
const FEWEST_DIGITS = 8;
const MOST_DIGITS = 15;

const panelStep = stepWhileOpen(() => toggleConnectTools(false));

/** Shows or hides the panel; without an argument it switches. */
export function toggleConnectTools(expand = !!$('#connectToolsPanel').hidden): void {
  const panel = $('#connectToolsPanel');
  panel.hidden = !expand;
  panelStep(expand);
  if (expand) bringDialogToFront(panel);
  for (const toggle of $$('[aria-controls="connectToolsPanel"]')) toggle.ariaExpanded = String(expand);
}

/** On a slow line the panel opens before anybody knows whose number it is. What was typed meanwhile stays. */
function showOwnNumber(): void {
  const prefix = $('#whatsappNumberPrefix');
  if ($('#whatsappNumber').value) return;
  const stored = ownWhatsApp();
  const { code, number } = splitPhone(stored ? `+${stored}` : '', usualCountry(navigator.language), '');
  prefix.value = code;
  $('#whatsappNumber').value = number;
  if (stored) $('#whatsappActivate').textContent = ACTIVATED;
}

function activateWhatsApp(): void {
  const typed = joinPhone($('#whatsappNumberPrefix').value, $('#whatsappNumber').value);
  const digits = typed.replace(/\D/g, '').replace(/^00/, '');
  if (digits.length < FEWEST_DIGITS || digits.length > MOST_DIGITS) {
    toast('Enter a valid international WhatsApp number', 'error');
    return;
  }
  rememberWhatsApp(digits);
  $('#whatsappActivate').textContent = ACTIVATED;
  toast('WhatsApp handoff activated. Messages still require your approval in WhatsApp.');
}

function sendChatText(): void {
  // Mostly the chat has a window of its own.
  const pages = [...pagesOnDesk().map(({ page }) => page), window];
  const chat = pages.map((page) => page.zuntChat?.()).find(Boolean);
  if (chat && !phoneWays(chat.phone)) toast('This conversation has no WhatsApp number', 'error');
  else if (!chat?.text) toast('Write the message in a chat first', 'error');
  else openWhatsApp(chat.text, chat.phone);
}

async function shareWithSignal(): Promise<void> {
  if (!navigator.share) {
    toast('Use Signal Desktop or a mobile browser with system sharing', 'error');
    return;
  }
  try {
    await navigator.share({ title: 'Z.U.N.T Signal connector', text: 'Z.U.N.T is ready to share with Signal.' });
    $('#signalActivate').textContent = 'Signal / sharing authorised';
  } catch (failure) {
    if ((failure as Error).name !== 'AbortError') toast((failure as Error).message, 'error');
  }
}

function pressKey(key: string): void {
  const display = $('#phoneDisplay');
  display.textContent = (display.textContent === '—' ? '' : display.textContent) + key;
}

$('#whatsappNumberPrefix').append(...ZUVEDIZUZ_COUNTRIES.map(({ code, dial }) => h('option', { value: code }, `${code} +${dial}`)));
showOwnNumber();
// Until it comes, the browser's own list serves.
void services.contacts?.offerCountries().catch(() => {});
bindFloatingPanelDrag($('#connectToolsPanel'), $('.connect-tools-head')!);
addToPage({
  personKnown: showOwnNumber,
  controls: [
    click('#connectToolsClose', () => toggleConnectTools(false)),
    click('#whatsappActivate', activateWhatsApp),
    click('#whatsappOpenWeb', openWhatsAppWeb),
    click('#whatsappSend', sendChatText),
    click('#signalActivate', shareWithSignal),
    click('[data-phone-key]', (_, { dataset }) => pressKey(dataset.phoneKey!)),
  ],
});
