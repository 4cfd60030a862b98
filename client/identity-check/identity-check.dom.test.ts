import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { wireAll } from '#page/add-to-page.ts';
import { typedWords } from '#page/forms/typed-words.ts';
import { $, mainPage } from '#page/main-page.fixture.ts';
import { services } from '#page/services.ts';
import { h } from '#ui/h.ts';
import '#ui/look.css';
import { faceCheck } from './bio/face-check.ts';
import type { SeenFace } from './bio/face-model.ts';
import { openBioCamera } from './bio/preview.ts';
import type { KycStatus } from './rules/kyc-status.ts';
import { smaller } from './smaller.ts';
import { openStaffScan } from './staff-scan.ts';

document.body.innerHTML = mainPage();
services.contacts = { leaveContactList() {} } as typeof services.contacts;

let status: KycStatus;
const asked: string[] = [];
/** What comes of the scans that are sent, one after the other. */
const scans: (() => Response)[] = [];
let refusedProfile = '';
vi.mock('./bio/face-model.ts', () => ({ loadFace: async () => ({ look: async () => [script(0.5, 0)] }) }));
vi.stubGlobal('fetch', async (path: string, { method = 'GET' }: RequestInit = {}) => {
  asked.push(`${method} ${path}`);
  if (path === '/kyc/api/bio/options') return Response.json({ setup: false, options: {}, actions: [], token: '', faceToken: '' });
  if (path === '/kyc/api/bio') return scans.shift()!();
  if (path === '/kyc/api/profile' && refusedProfile) return Response.json({ error: refusedProfile }, { status: 400 });
  return Response.json(path.startsWith('/kyc/api/') ? status : {});
});
await import('./install.ts');
wireAll(() => {});
const isUnreadClosed = $('#kycProfileSave').disabled;
$('#contactIncubatorDialog').show();

beforeEach(async () => {
  asked.length = 0;
  $('#toastRegion').replaceChildren();
  status = {
    state: 'incomplete',
    missing: ['id', 'address', 'bio'],
    open: { id: true, address: false, bio: false },
    profile: { legalName: 'Anna Berg', dateOfBirth: '1988-03-14', nationality: 'AT', residenceCountry: 'AT' },
    types: { id: [['passport', 'Passport']], address: [] },
    documents: {},
  };
  await services.identity!.openKycPanel();
});

const choose = (...files: File[]): void => {
  const chosen = new DataTransfer();
  for (const file of files) chosen.items.add(file);
  $('#kycIdFiles').files = chosen.files;
  $('#kycIdFiles').dispatchEvent(new Event('change'));
};
const file = (size = 10, type = 'application/pdf') => new File([new Uint8Array(size)], 'paper.pdf', { type });
const told = () => [...document.querySelectorAll('.toast')].map(({ textContent }) => textContent);

test('too many and too large files stay here, with what was chosen, one after the other', async () => {
  const post = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => {});
  $('#kycIdType').value = 'passport';
  const list = $('#kycIdList');
  for (const [files, words, all] of [
    [[file(12 * 1024 * 1024)], 'A file may be at most 10 MB', 1],
    [[file(), file(), file()], 'At most 3 files', 4],
  ] as const) {
    choose(...files);
    $('#kycIdUpload').click();
    await vi.waitFor(() => expect(told().at(-1)).toContain(words));
    expect(list.children.length).toBe(all);
  }
  expect(post).not.toHaveBeenCalled();
  post.mockRestore();
  while (list.firstChild) list.querySelector('button')!.click();
});

test('legal details are saved once the stored ones were read: an empty form would take their place', () => {
  expect([isUnreadClosed, $('#kycProfileSave').disabled]).toEqual([true, false]);
});

test('what somebody has begun to write outlasts a new answer; a verified member cannot write', async () => {
  $('#kycLegalName').value = 'Anna Margarethe Berg';
  status.profile!.residenceCountry = 'DE';
  await services.identity!.openKycPanel();
  expect([$('#kycLegalName').value, $('#kycResidence').value]).toEqual(['Anna Margarethe Berg', 'DE']);
  status.state = 'operative';
  await services.identity!.openKycPanel();
  expect([$('#kycLegalName').disabled, $('#kycProfileSave').disabled]).toEqual([true, true]);
});

test('a date of birth is kept as it is typed, though its month and its year pass through shorter ones or are corrected', async () => {
  const birth = [$('#kycBirthDay'), $('#kycBirthMonth'), $('#kycBirthYear')];
  for (const [typed, date] of [
    ['31{Tab}August{Tab}1984', '31 08 1984'],
    ['29{Tab}February{Tab}2000', '29 02 2000'],
    ['05{Tab}12{Tab}1985', '05 12 1985'],
    ['31{Tab}June{Tab}1984{Shift>}{Tab}{/Shift}July', '31 07 1984'],
  ] as const) {
    for (const select of birth) select.value = '';
    birth[0]!.focus();
    await userEvent.keyboard(typed);
    expect(birth.map(({ value }) => value).join(' ')).toBe(date);
  }
});

test('a corrected legal name is saved before a paper goes, which waits where it is refused', async () => {
  const post = vi.spyOn(XMLHttpRequest.prototype, 'send').mockImplementation(() => void asked.push('paper'));
  $('#kycLegalName').value = 'Anna Margarethe Berg';
  $('#kycIdType').value = 'passport';
  choose(file());
  refusedProfile = 'Not this name';
  $('#kycIdUpload').click();
  // Nothing can be dropped there meanwhile.
  expect($('#kycIdFiles').disabled).toBe(true);
  await vi.waitFor(() => expect([told(), $('#kycIdFiles').disabled]).toEqual([['Not this name'], false]));
  expect(post).not.toHaveBeenCalled();
  refusedProfile = '';
  asked.length = 0;
  $('#kycIdUpload').click();
  await vi.waitFor(() => expect(post).toHaveBeenCalled());
  expect(asked.filter((one) => /profile|paper/.test(one))).toEqual(['PUT /kyc/api/profile', 'paper']);
  vi.restoreAllMocks();
});

test('the open panel follows what a phone or staff did, but not while somebody is before the camera', async () => {
  const look = () => document.dispatchEvent(new Event('visibilitychange'));
  status = { ...status, state: 'operative' };
  $('#kycFace').hidden = false;
  asked.length = 0;
  look();
  await new Promise(requestAnimationFrame);
  expect([asked.includes('GET /kyc/api/status'), $('#kycState').dataset.state]).toEqual([false, 'incomplete']);
  $('#kycFace').hidden = true;
  look();
  await vi.waitFor(() => expect($('#kycState').dataset.state).toBe('operative'));
});

test('a server that judges faces offers a live check and an analysis; others offer neither', async () => {
  const live = () => [...$('#kycBioLive').children].map(({ textContent }) => textContent);
  const show = async (bio: KycStatus['bio'], available = false) => {
    Object.assign(status, { bio: { at: '2026-05-04T10:00:00Z', ...bio }, identityEngine: { available } });
    await services.identity!.openKycPanel();
    return live();
  };
  expect(await show({})).toEqual([]);
  const compared = 'ZUNT will compare your live face with the ID in your Vadozud Evereravo.';
  expect(await show({ verification: 'ready' })).toEqual([compared, 'Verify my live face against my ID']);
  expect(await show({ verification: 'pending' })).toEqual([compared, 'Start a new live check', 'Check verification result']);
  const analysis = { document: 'readable', documentChecks: { mrz: 'valid' }, livenessSignal: 'no-screen-seen' };
  expect(await show({ analysis }, true)).toEqual([
    'Analyze my live face',
    'Analysis: document readable, face unavailable, liveness unavailable. The saved evidence is available for identity review.' +
      ' · Document pages: — · MRZ: valid · Expiry: — · Presentation-attack check: no screen seen',
  ]);
  $('#kycBioLive').querySelector('button')!.click();
  await vi.waitFor(() => expect(told()).toContain('Identity analysis saved for review.'));
  expect(asked).toContain('POST /kyc/api/identity/analyze');
});

test('the desktop app on a Mac, which cannot ask for a passkey, shows the code that goes on with the scan on a phone', async () => {
  window.zuntDesktop = { desktopShell: true };
  vi.spyOn(navigator, 'platform', 'get').mockReturnValue('MacIntel');
  window.zuntSignIn = { webauthn: { available: () => true } } as typeof window.zuntSignIn;
  Object.assign(status, { missing: ['bio'], open: { id: false, address: false, bio: true }, qr: 'data:,' });
  await services.identity!.openKycPanel();
  await vi.waitFor(() => expect($('#kycBioQr').textContent).toContain('Scan on your phone'));
  expect([$('#kycBioSend').hidden, asked.includes('POST /kyc/api/phone')]).toEqual([true, true]);
  expect($('#kycBioState').textContent).toContain('Finish the bio scan on your phone');
  delete window.zuntDesktop;
});

test('a large picture leaves as a smaller JPEG on white', async () => {
  const canvas = document.createElement('canvas');
  canvas.width = 4000;
  canvas.height = 3000;
  const drawing = canvas.getContext('2d')!;
  for (let line = 0; line < 3000; line += 3) {
    drawing.fillStyle = `hsl(${line * 7} 80% 50%)`;
    drawing.fillRect((line * 13) % 2000, line, 1700, 2);
  }
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve));
  const sent = await smaller(new File([png!, new Uint8Array(9_000_000)], 'scan.final.png', { type: 'image/png' }));
  const picture = await createImageBitmap(sent);
  expect([sent.name, sent.type, picture.width, picture.height]).toEqual(['scan.final.jpg', 'image/jpeg', 2000, 1500]);
  drawing.drawImage(picture, 0, 0);
  expect([...drawing.getImageData(1999, 1499, 1, 1).data].every((value) => value > 245)).toBe(true);
});

/** A face that does what the words on the camera say. */
function script(turn: number, shut: number): SeenFace {
  const points = Array.from({ length: 455 }, () => ({ x: 0, y: 0 }));
  points[1] = { x: turn, y: 0 };
  points[454] = { x: 1, y: 0 };
  return { points, shapes: { eyeBlinkLeft: shut, eyeBlinkRight: shut } };
}

function camera(): { box: { frame: HTMLElement; video: HTMLVideoElement; cue: HTMLElement }; track: MediaStreamTrack } {
  const canvas = document.createElement('canvas');
  const drawing = canvas.getContext('2d')!;
  const stream = canvas.captureStream(30);
  const timer = setInterval(() => {
    drawing.fillStyle = `hsl(${performance.now() % 360} 80% 50%)`;
    drawing.fillRect(0, 0, 300, 150);
    if (stream.getTracks()[0]!.readyState === 'ended') clearInterval(timer);
  }, 20);
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream);
  return { box: { frame: $('#kycFace'), video: $('#kycCamera'), cue: $('#kycFaceCue') }, track: stream.getTracks()[0]! };
}

test('the face check follows the words, with a picture for each', async () => {
  const { box } = camera();
  const preview = openBioCamera(box);
  await preview.ready;
  const faces: Record<string, SeenFace> = {
    'Turn your head to the left': script(0.9, 0),
    'Blink slowly': script(0.5, 0.8),
  };
  const face = Promise.resolve({ look: async () => [faces[box.cue.textContent!] ?? script(0.5, 0)] });
  const said: string[] = [];
  const capture = await faceCheck({ ...box, actions: ['left', 'blink'], face, say: (words) => said.push(words), preview });
  preview.close();
  expect([capture.photos.length, capture.presence, capture.face.seen]).toEqual([3, [1, 1, 1], ['left', 'blink']]);
  expect(said).toEqual(['3 of 4 · The face check: 1 of 2', '3 of 4 · The face check: 2 of 2']);
});

test('a scan goes out again once the line is back; one that was taken, though the answer was lost, is done', async () => {
  const { track } = camera();
  vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found) =>
    found({ coords: { latitude: 48, longitude: 16, accuracy: 9 }, timestamp: Date.now() } as GeolocationPosition),
  );
  window.zuntSignIn = { webauthn: { available: () => true, confirm: async () => ({}) } } as unknown as typeof window.zuntSignIn;
  scans.push(
    () => {
      status.bio = { at: '2026-05-04T10:00:00Z' };
      throw new TypeError('No line');
    },
    () => Response.json({ error: 'This step is not open now.' }, { status: 409 }),
  );
  $('#kycBioStart').click();
  await vi.waitFor(() => expect(scans).toHaveLength(1), { timeout: 10_000 });
  expect(track.readyState).toBe('ended');
  await vi.waitFor(
    () => {
      dispatchEvent(new Event('online'));
      expect(told()).toEqual(['Bio scan done']);
    },
    { timeout: 10_000 },
  );
});

test('a window that lies over the whole picture turns the camera off; one that leaves a part of it in sight does not', async () => {
  const { box, track } = camera();
  const preview = openBioCamera(box);
  await preview.ready;
  const over = h('div', { style: 'position: fixed; inset: 0; z-index: 2147483647' });
  const { left, width } = box.frame.getBoundingClientRect();
  over.style.right = `${innerWidth - left - width / 2}px`;
  document.body.append(over);
  await new Promise((resolve) => setTimeout(resolve, 1500));
  expect(track.readyState).toBe('live');
  over.style.right = '0';
  await vi.waitFor(() => expect(track.readyState).toBe('ended'), { timeout: 3000 });
  over.remove();
});

test('a camera that opens once another tab was chosen goes off', async () => {
  const { box, track } = camera();
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  await openBioCamera(box).ready;
  await vi.waitFor(() => expect(track.readyState).toBe('ended'), { timeout: 3000 });
  hidden.mockRestore();
});

test('a second face ends the check, and a hidden panel turns the camera off', async () => {
  const { box, track } = camera();
  const preview = openBioCamera(box);
  await preview.ready;
  const check = (faces: SeenFace[]) =>
    faceCheck({ ...box, actions: [], face: Promise.resolve({ look: async () => faces }), say: () => {}, preview });
  await expect(check([script(0.5, 0), script(0.5, 0)])).rejects.toThrow('Only you should be in front of the camera.');
  const waiting = expect(check([])).rejects.toThrow('Biometric capture cancelled');
  services.identity!.closeKycPanel!();
  await waiting;
  expect([track.readyState, box.frame.hidden]).toEqual(['ended', true]);
});

test('a workstation is confirmed after all when the camera was closed before, or the answer was lost', async () => {
  const { box } = camera();
  const [scan, message] = [h('button', {}, 'Confirm with my face'), h('p')];
  document.body.append(scan, message);
  window.zuntSignIn = { webauthn: { available: () => true, confirm: async () => ({}) } } as unknown as typeof window.zuntSignIn;
  let state = 'pending';
  const answers = vi.spyOn(window, 'fetch').mockImplementation(async (path) => {
    if (!String(path).endsWith('verify')) return Response.json({ state, options: {}, actions: [], token: '' });
    if (state === 'confirmed') return Response.json({ error: 'Open a new QR code.' }, { status: 403 });
    state = 'confirmed';
    setTimeout(() => dispatchEvent(new Event('online')));
    throw new TypeError('Failed to fetch');
  });
  const go = vi.fn();
  await openStaffScan({ scan, message, ...box }, go);
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(new DOMException('Permission denied', 'NotAllowedError'));
  scan.click();
  await vi.waitUntil(() => !scan.disabled);
  expect(message.textContent).toMatch(/^The camera was not allowed\. .* tap Confirm with my face\.$/);
  scan.click();
  await vi.waitUntil(() => box.frame.querySelector('button'));
  expect(scan.disabled).toBe(true);
  box.frame.querySelector('button')!.click();
  await vi.waitUntil(() => !scan.disabled);
  expect(message.textContent).toBe('Biometric capture cancelled');
  scan.click();
  await vi.waitUntil(() => go.mock.calls.length > 0, { timeout: 5000 });
  expect(go).toHaveBeenCalledWith(location.pathname);
  answers.mockRestore();
});

test('a message to the review team whose answers are all lost is not sent again, and no error stands beside it', async () => {
  const messages = [{ role: 'reviewer', at: '2026-05-01T10:00:00Z', text: 'Who knows you?' }];
  status.assisted = { submittedAt: '2026-05-01T09:00:00Z', route: '', messages };
  await services.identity!.openKycPanel();
  await vi.waitUntil(() => !$('#kycAssistedTalk').hidden);
  const answers = vi.spyOn(window, 'fetch').mockImplementation(async (path, { method = 'GET' } = {}) => {
    if (method === 'GET') return Response.json(status);
    asked.push(`${method} ${path}`);
    status.assisted = { ...status.assisted!, messages: [...messages, { role: 'applicant', at: '2026-05-01T11:00:00Z', text: 'Jonas' }] };
    setTimeout(() => dispatchEvent(new Event('online')));
    throw new TypeError('Failed to fetch');
  });
  const field = $('#kycAssistedReply').elements.namedItem('text') as HTMLInputElement;
  const words = typedWords('assisted-reply');
  await userEvent.fill(field, 'Jonas');
  expect(words.get()).toEqual({ text: 'Jonas' });
  $('#kycAssistedReply').requestSubmit();
  await vi.waitUntil(() => told().length > 0, { timeout: 5000 });
  expect([told(), field.value, $('#kycAssistedMessages').textContent]).toEqual([['Sent'], '', expect.stringContaining('Jonas')]);
  expect(words.get()).toBeUndefined();
  answers.mockRestore();
});

test('legal details that were not saved when the window closed stand in the next one, unless others were saved meanwhile', async () => {
  $('#kycLegalName').value = 'Anna Margarethe Berg';
  dispatchEvent(new Event('pagehide'));
  const nameIn = async (page: Promise<typeof import('./profile.ts')>) => {
    $('#kycProfileForm').reset();
    (await page).showProfile(status);
    return $('#kycLegalName').value;
  };
  expect(await nameIn(import('./profile.ts?next' as './profile.ts'))).toBe('Anna Margarethe Berg');
  status.profile!.legalName = 'Anna Holm';
  expect(await nameIn(import('./profile.ts?later' as './profile.ts'))).toBe('Anna Holm');
});
