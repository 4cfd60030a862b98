import { installWorkstation } from '../../client/identity/workstation/workstation.ts';

installWorkstation(document.querySelector<HTMLElement>('[data-workstation-mode]')!);
