// Whoever draws a person by their address, such as the mail, finds their picture here.
import { knownFaces } from '#page/people/avatar.ts';
import { services } from '#page/services.ts';
import { quietLine } from '#page/waiting/quiet-line.ts';
import { facesOfAddresses } from './rules/faces.ts';
import { state } from './state.ts';

let facesOf = '';

const isAnybodySeen = (): boolean => [...document.querySelectorAll('.avatar')].some((face) => face.checkVisibility());

/** The faces come once the page is quiet, since mail is read without them, and only where somebody is shown: each window is a page. */
async function wantFaces(): Promise<void> {
  const { profile } = state;
  if (!profile || facesOf === profile) return;
  facesOf = profile;
  await quietLine();
  if (!isAnybodySeen()) facesOf = '';
  else if (state.profile === profile) await services.contacts?.loadContactFaces().catch(() => {});
}

let faceMap: { of: readonly unknown[]; faces: Map<string, string> } | undefined;

knownFaces.at = (address) => {
  void wantFaces();
  const { messageDirectory, mailboxes, ownFace, contactFaces, facesByAddress } = state;
  const of = [messageDirectory, mailboxes, ownFace, contactFaces, facesByAddress];
  if (!faceMap || of.some((part, place) => part !== faceMap!.of[place])) faceMap = { of, faces: facesOfAddresses(state) };
  return faceMap.faces.get(address.trim().toLowerCase()) ?? '';
};
