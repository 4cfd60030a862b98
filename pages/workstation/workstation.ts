import { installWorkstation } from '#identity/workstation/workstation.ts';

installWorkstation(document.querySelector<HTMLElement>('[data-workstation-mode]')!);
