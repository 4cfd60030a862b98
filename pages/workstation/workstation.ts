import { installWorkstation } from '../../client/identity/workstation.ts';

installWorkstation(document.querySelector<HTMLElement>('[data-workstation-mode]')!);
