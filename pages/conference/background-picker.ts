// The Backgrounds dialog for pages that come from other releases.
export { bindMemberAppearance } from '#backgrounds/member.ts';
export { mountPicker } from '#backgrounds/picker.ts';
export { pictureData } from '#backgrounds/pictures.ts';
export { guestStore, memberStore } from '#backgrounds/stores.ts';
/** An earlier release had it under this name. */
export { createCallToneFooter as ringtoneControl } from '#calls/tones/footer.ts';
