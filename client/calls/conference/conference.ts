// The members' conference, loaded when somebody first needs it.
import './conference.css';
import { services } from '#page/services.ts';
import { $ } from '../dom.ts';
import { hydrateConferenceBackgroundGallery } from './gallery.ts';

export { sendConferenceChat } from './chat.ts';
export { toggleConferenceMedia } from './devices.ts';
export { showConferenceDialog } from './dialog.ts';
export { replaceConferenceBackgroundSlot, selectConferenceBackgroundSlot, toggleConferenceBackgroundGallery } from './gallery.ts';
export { fillConferenceInvitees, sendConferenceInvitation, sendConferenceLiveInvite } from './invites.ts';
export {
  saveRecording,
  shareConferenceScreen,
  toggleConferenceFraming,
  toggleConferenceRecording,
  togglePersonTracking,
} from './media.ts';
export { joinConference, leaveConference } from './stay.ts';

void hydrateConferenceBackgroundGallery();
void services
  .loadCallTones?.()
  .then(({ bindCallToneSelect }) => bindCallToneSelect($('#conferenceCallTone'), $('#conferenceTonePreview')))
  .catch(() => {});
