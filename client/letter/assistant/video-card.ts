// A film for the readers of a letter: on paper it is a card with a picture, a code and a link.
import type { CloudDocument } from '#files/rules/filed-documents.ts';
import { api } from '#page/asking/api.ts';
import { fileBase64 } from '#page/files/file-data.ts';
import { busy } from '#page/sending/busy.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { services } from '#page/services.ts';
import { requireLetterMailbox } from '../mailbox.ts';
import { letterProfile } from '../owner.ts';
import { loadLetterImage } from '../pages/letter-images.ts';
import { boundedLetterJpeg } from '../pictures/bounded-pictures.ts';
import { insertLetterImage } from '../pictures/placed-assets.ts';
import { invalidateLetterCertification } from '../revision.ts';
import { posterMoment, type VideoLinkReply, videoRefusal } from '../rules/cards.ts';
import { newLetterFilingKey, videoFilingKey } from '../rules/filing-key.ts';
import { state } from '../state.ts';
import { recordLetterEvent, setLetterActionStatus, setLetterWorking } from '../status.ts';

const POSTER_WAIT = 15_000;
const films = requestIds();
/** Filed, and not on the letter yet: its link failed. */
const filedFilms = new Map<string, CloudDocument>();

export async function insertLetterVideo(file: File): Promise<void> {
  if (!requireLetterMailbox('insert a video')) return;
  const profile = letterProfile();
  try {
    const refusal = videoRefusal(file);
    if (refusal) throw new Error(refusal);
    await busy(() => place(file, profile));
  } catch (failure) {
    setLetterActionStatus((failure as Error).message, true);
  }
}

async function place(file: File, profile: string): Promise<void> {
  setLetterWorking('Filing the video in your DOROVarez...');
  state.letterFilingKey ||= newLetterFilingKey();
  const { letterFilingKey: key } = state;
  const upload = {
    profile,
    categoryCode: 'CA-009',
    country: 'US',
    projectCode: videoFilingKey(key),
    projectName: 'Letter Creator video',
    reason: 'A video for the readers of a letter',
    version: 1,
    repository: 'private',
    fileName: file.name,
    contentType: file.type,
    contentBase64: await fileBase64(file),
  };
  // The same film for the same letter is filed once, however often it is chosen after a failure.
  const film = JSON.stringify([profile, key, file.name, file.size, file.lastModified]);
  const send = (requestId: string): Promise<{ document: CloudDocument }> =>
    api('/api/documents', { method: 'POST', body: JSON.stringify({ ...upload, requestId }) });
  const filed = filedFilms.get(film) ?? (await sendOnce(films, film, send)).document;
  filedFilms.set(film, filed);
  services.files?.documentFiled(profile);
  const poster = await letterVideoPoster(file);
  setLetterWorking('Making its link and QR code...');
  const address = `/api/documents/${encodeURIComponent(filed.id)}/video-link`;
  const { url, qrCode } = await api<VideoLinkReply>(address, { method: 'POST', body: JSON.stringify({ profile }) });
  filedFilms.delete(film);
  const caption = (filed.fileName || file.name || 'Video').replace(/\.[^.]*$/, '').slice(0, 80);
  const picture = await letterVideoCard(poster, qrCode, caption, url);
  // It belongs to the letter for which it was chosen.
  if (letterProfile() !== profile || state.letterFilingKey !== key) {
    setLetterActionStatus('');
    return;
  }
  const block = insertLetterImage(picture, 'image', `Video: ${caption}`);
  block.style.width = '420px';
  Object.assign(block.dataset, { videoUrl: url, videoCaption: caption });
  invalidateLetterCertification();
  recordLetterEvent(`Video inserted: ${caption}`);
  setLetterActionStatus(`Video placed: ${caption}. Its QR code and link lead to the video.`);
}

/** One frame of a film; nothing when none can be had. */
function letterVideoPoster(file: File): Promise<HTMLCanvasElement | undefined> {
  const address = URL.createObjectURL(file);
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true, preload: 'auto' });
  return new Promise<HTMLCanvasElement | undefined>((done) => {
    const nothing = (): void => done(undefined);
    setTimeout(nothing, POSTER_WAIT);
    video.onerror = nothing;
    video.onloadeddata = () => {
      video.currentTime = posterMoment(video.duration);
    };
    video.onseeked = () => {
      const { videoWidth: width, videoHeight: height } = video;
      if (!width || !height) return nothing();
      const frame = Object.assign(document.createElement('canvas'), { width, height });
      frame.getContext('2d')!.drawImage(video, 0, 0);
      done(frame);
    };
    video.src = address;
  }).finally(() => {
    video.removeAttribute('src');
    URL.revokeObjectURL(address);
  });
}

async function letterVideoCard(poster: HTMLCanvasElement | undefined, qrCode: string, caption: string, url: string): Promise<string> {
  const card = Object.assign(document.createElement('canvas'), { width: 1200, height: 930 });
  const paint = card.getContext('2d')!;
  const box = (colour: string, ...place: [number, number, number, number]): void => {
    paint.fillStyle = colour;
    paint.fillRect(...place);
  };
  const words = (text: string, y: number, font: string, colour?: string): void => {
    paint.font = `${font} Arial, sans-serif`;
    if (colour) paint.fillStyle = colour;
    paint.fillText(text, 30, y);
  };
  box('#1b1416', 0, 0, 1200, 675);
  if (poster) {
    const scale = Math.max(1200 / poster.width, 675 / poster.height);
    const [width, height] = [poster.width * scale, poster.height * scale];
    paint.drawImage(poster, 600 - width / 2, 337.5 - height / 2, width, height);
  }
  paint.fillStyle = 'rgb(0 0 0 / 45%)';
  paint.beginPath();
  paint.arc(600, 337, 90, 0, 2 * Math.PI);
  paint.fill();
  paint.fillStyle = '#fff';
  paint.beginPath();
  paint.moveTo(570, 287);
  paint.lineTo(570, 387);
  paint.lineTo(655, 337);
  paint.fill();
  box('#fff', 0, 675, 1200, 255);
  paint.drawImage(await loadLetterImage(qrCode), 955, 690, 225, 225);
  words(caption.slice(0, 40), 745, 'bold 44px', '#272326');
  words('Scan the QR code or open the link to watch the video', 805, '30px');
  words(url.replace(/^https?:\/\//i, ''), 865, '28px', '#7f172a');
  return boundedLetterJpeg(card, card.width, card.height);
}
