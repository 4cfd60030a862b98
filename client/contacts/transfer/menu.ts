// The menu that brings contacts in from elsewhere.
import './transfer.css';
import { $ } from '../dom.ts';

export function toggleContactSyncMenu(expand: boolean = $('#contactSyncMenu').hidden !== false): void {
  $('#contactSyncMenu').hidden = !expand;
  $('#contactSyncToggle').ariaExpanded = String(expand);
}
