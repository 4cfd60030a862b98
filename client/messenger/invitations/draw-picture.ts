import {
  drawInvitationPicture,
  INVITATION_PICTURE_HEIGHT,
  INVITATION_PICTURE_WIDTH,
  INVITATION_TYPEFACE,
} from '../rules/invitation-picture.ts';
import type { MeetingInvitation } from '../rules/records.ts';

/** Draws an invitation, as a PNG in a data address. The mark is of this site, so that the drawing can be read back. */
export async function invitationPicture(invitation: MeetingInvitation, mark = '/favicon-180.png'): Promise<string> {
  const canvas = document.createElement('canvas');
  canvas.width = INVITATION_PICTURE_WIDTH;
  canvas.height = INVITATION_PICTURE_HEIGHT;
  const [picture] = await Promise.all([markPicture(mark), document.fonts?.load(`700 58px ${INVITATION_TYPEFACE}`).catch(() => {})]);
  drawInvitationPicture(canvas.getContext('2d')!, invitation, picture);
  return canvas.toDataURL('image/png');
}

async function markPicture(address: string): Promise<HTMLImageElement | undefined> {
  const picture = new Image();
  picture.src = address;
  try {
    await picture.decode();
    return picture;
  } catch {
    return undefined;
  }
}
