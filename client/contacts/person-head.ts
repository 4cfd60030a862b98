// Above the form: what somebody does, and the ways to reach them, each one press away.

import { toast } from '#page/drawing/toast.ts';
import { openWay } from '#page/own-windows/outside.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { $ } from './dom.ts';
import { dialledPhone } from './phone-fields.ts';
import { showPhoneWays } from './reach-menu.ts';
import type { StoredContact } from './rules/contact.ts';
import { profileOfContact } from './rules/contact-list.ts';
import { CONTACT_MESSENGER_SERVICES, messengerLink, phoneWays } from './rules/reach.ts';
import { state } from './state.ts';

/** More of a kind stand in the form. */
const MOST_OF_A_KIND = 2;

const way = (picture: SVGSVGElement, words: string, label: string, onclick: (button: HTMLElement) => unknown): HTMLElement =>
  h(
    'button',
    {
      class: 'contact-way contact-ways',
      type: 'button',
      title: label,
      onclick: ({ currentTarget }: Event) => onclick(currentTarget as HTMLElement),
    },
    picture,
    h('span', {}, words),
  );

const writeTo = (to: string): unknown => services.composer?.composeWith({ to }).catch((failure: Error) => toast(failure.message, 'error'));

export function showPersonHead(contact: Partial<StoredContact> = {}): void {
  const about = [contact.jobTitle, contact.organization].filter(Boolean).join(' · ');
  const line = $('#contactEditorAbout');
  line.textContent = about;
  line.hidden = !about;
  const isOwn = !!state.profile && profileOfContact({ id: contact.id ?? '' }) === state.profile;
  const { emails = [], phones = [], messengers = [] } = isOwn ? {} : contact;
  const dialled = (number: string): string => dialledPhone(number, contact.country);
  const ways = [
    ...emails.slice(0, MOST_OF_A_KIND).map(({ value }) => way(icon('i-mail'), value, 'Write an email', () => writeTo(value))),
    ...phones
      .map(({ value }) => ({ value, number: dialled(value) }))
      .filter(({ number }) => phoneWays(number))
      .slice(0, MOST_OF_A_KIND)
      .map(({ value, number }) => way(icon('i-phone'), value, 'Message or call', (button) => showPhoneWays(button, number))),
    ...messengers.slice(0, MOST_OF_A_KIND).flatMap(({ service, handle }) => {
      const link = messengerLink(service, handle, dialled);
      return link
        ? [
            way(icon('i-message-circle'), CONTACT_MESSENGER_SERVICES[service as keyof typeof CONTACT_MESSENGER_SERVICES], handle, () =>
              openWay(link),
            ),
          ]
        : [];
    }),
  ];
  const list = $('#contactEditorReach');
  list.replaceChildren(...ways);
  list.hidden = ways.length === 0;
}
