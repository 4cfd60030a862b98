// A member's shops: in which building each stands, and its plan.
import './memberships.css';
import { answerOrder } from '#page/asking/answer-order.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { busy } from '#page/sending/busy.ts';
import { AGAIN_AFTER, soonHeard } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { mayRetry, retry } from '#page/waiting/retry.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { $ } from './dom.ts';
import type { Vendor, VendorApplication, VendorMembership } from './rules/records.ts';

const VENDOR_API = '/api/vendor-membership/mine';
const VENDOR_STATUS: Record<string, string> = { active: 'Active', registered: 'Registered', suspended: 'Blocked' };
const periodWord = (period: string | undefined): string => (period === 'year' ? 'Yearly' : 'Monthly');
const joined = (...parts: string[]): string => parts.filter(Boolean).join(' · ');
const order = answerOrder();

export async function loadVendors(): Promise<void> {
  const isWanted = order.read();
  try {
    const membership = await api<VendorMembership>(VENDOR_API);
    if (isWanted()) renderVendors(membership);
  } catch (failure) {
    if (isWanted()) $('#vendorState').textContent = (failure as Error).message;
  }
}

function renderVendors(membership: VendorMembership): void {
  const { vendors, applications } = membership;
  const { length } = vendors;
  $('#vendorState').textContent = length
    ? `${length} vendor${length === 1 ? '' : 's'}`
    : applications.length
      ? 'Confirm your email: the link is in your inbox.'
      : 'Not registered as a vendor.';
  fill(
    $('#vendorCards'),
    vendors.map((vendor) => vendorCard(vendor, membership)),
    applications.map(applicationCard),
    length === 0 &&
      h(
        'button',
        { class: 'button primary', type: 'button', onclick: () => services.shell?.openExchangeTool('membership') },
        'Professional membership',
      ),
  );
}

interface Choice {
  path: string;
  body: object;
  controls: HTMLSelectElement[];
  /** Whether the shop is as it was chosen. */
  isTaken(now: Vendor): boolean;
  undo(): void;
}

/** Arrow keys choose at once, and a list sleeps while it is saved: whoever goes through one goes on in it. */
function goOnIn(vendor: Vendor, controls: readonly HTMLSelectElement[]): () => void {
  const held = controls.find((control) => control === document.activeElement);
  const isThere = stillThere();
  return () => {
    if (!held || !isThere()) return;
    const cards = [...$('#vendorCards').querySelectorAll<HTMLElement>('[data-vendor]')];
    const card = cards.find(({ dataset }) => dataset.vendor === vendor.id);
    card?.querySelector<HTMLSelectElement>(`[name="${held.name}"]`)?.focus({ preventScroll: true });
  };
}

/** Sends what was chosen; what the server refuses stands there as before. */
async function save(vendor: Vendor, { path, body, controls, isTaken, undo }: Choice): Promise<void> {
  const goOn = goOnIn(vendor, controls);
  for (const control of controls) control.disabled = true;
  const ended = order.write();
  try {
    const address = `${VENDOR_API}/${encodeURIComponent(vendor.id)}/${path}`;
    const choose = (): Promise<VendorMembership> => api(address, { method: 'PUT', body: JSON.stringify(body), signal: soonHeard() });
    const membership = await busy(() => retry(choose, { waits: AGAIN_AFTER }));
    const isUncertain = ended(true);
    renderVendors(membership);
    if (isUncertain) void loadVendors();
    goOn();
    toast('Saved');
  } catch (failure) {
    ended(false);
    undo();
    for (const control of controls) control.disabled = false;
    goOn();
    // Without an answer nobody knows whether it was done, until it is read.
    const now = mayRetry(failure) ? await api<VendorMembership>(VENDOR_API).catch(() => undefined) : undefined;
    if (now) renderVendors(now);
    if (now?.vendors.some((one) => one.id === vendor.id && isTaken(one))) toast('Saved');
    else toast((failure as Error).message, 'error');
  }
}

const choice = (
  name: string,
  options: readonly (readonly [value: string, label: string])[],
  value: string,
  disabled: boolean,
): HTMLSelectElement =>
  h(
    'select',
    { name, disabled },
    options.map(([key, label]) => h('option', { value: key, selected: key === value }, label)),
  );
const labelled = (label: string, control: HTMLElement): HTMLElement => h('label', { class: 'field' }, label, control);

function vendorCard(vendor: Vendor, { buildings, plans = [] }: VendorMembership): HTMLElement {
  const { id, status, number, name, building, ownShop, plan } = vendor;
  const isBlocked = status === 'suspended';
  const place = choice('building', buildings, building, ownShop || isBlocked);
  place.addEventListener('change', () => {
    const wanted = place.value;
    void save(vendor, {
      path: 'building',
      body: { building: wanted },
      controls: [place],
      isTaken: (now) => now.building === wanted,
      undo() {
        place.value = building;
      },
    });
  });

  const isFixed = isBlocked || plans.length === 0;
  const none = plans.length ? 'Choose a plan' : 'No plans yet';
  const chosen = choice('plan', [['', none], ...plans.map((one) => [one.id, one.name] as const)], plan?.id ?? '', isFixed);
  const paid = choice(
    'period',
    [
      ['month', 'Monthly'],
      ['year', 'Yearly'],
    ],
    plan?.period ?? 'month',
    isFixed,
  );
  for (const control of [chosen, paid])
    control.addEventListener('change', () => {
      if (!chosen.value) return;
      const wanted = { plan: chosen.value, period: paid.value };
      void save(vendor, {
        path: 'plan',
        body: wanted,
        controls: [chosen, paid],
        isTaken: (now) => now.plan?.id === wanted.plan && now.plan.period === wanted.period,
        undo() {
          chosen.value = plan?.id ?? '';
          paid.value = plan?.period ?? 'month';
        },
      });
    });

  const until = plan && (plan.active ? `Paid until ${plan.paidUntil}` : plan.paidUntil ? `Ended ${plan.paidUntil}` : 'Awaiting payment');
  return h(
    'article',
    { class: 'membership-card', 'data-vendor': id, 'data-key': `vendor ${id} ${JSON.stringify(vendor)}` },
    h('header', {}, h('span', { class: 'chip', 'data-status': status }, VENDOR_STATUS[status] ?? ''), h('span', {}, number || '-')),
    h('h3', {}, name),
    h('div', { class: 'membership-choices' }, labelled('Building', place), labelled('Plan', chosen), labelled('Paid', paid)),
    plan
      ? h(
          'div',
          { class: 'membership-plan' },
          h('h4', {}, plan.name),
          h('p', {}, joined(periodWord(plan.period), plan.price)),
          h('p', {}, until ?? ''),
          plan.features.length > 0 &&
            h(
              'ul',
              {},
              plan.features.map((feature) => h('li', {}, feature)),
            ),
          h('a', { class: 'button', href: '/my-shop', onclick: openShop }, 'Go to your shop'),
        )
      : h('p', {}, 'No plan yet.'),
  );
}

/** Beside the address book, where windows can stand there. The shop's own window may have led here: then the link leads back in it. */
function openShop(press: Event): void {
  if ((window.frameElement as HTMLIFrameElement | null)?.src.includes('/my-shop')) return;
  if (window.zuntDesktopWindow?.('/my-shop', { name: 'shop', title: 'Shop', width: 1440, height: 900 })) press.preventDefault();
}

const applicationCard = ({ name, buildingName, planName, period }: VendorApplication): HTMLElement =>
  h(
    'article',
    { class: 'membership-card', 'data-key': `application ${name}` },
    h('header', {}, h('span', { class: 'chip' }, 'Email not confirmed')),
    h('h3', {}, name),
    h('p', {}, joined(buildingName, planName, periodWord(period))),
  );
