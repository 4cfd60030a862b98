import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { $ } from '#page/main-page.fixture.ts';
import { notices, server } from '../messenger.fixture.ts';
import { messagesWindow } from '../the-view.ts';
import { showChatWindow, state } from '../view.fixture.ts';
import { showDraft } from '../writing/draft-bar.ts';
import { saveOwnFace, showFacePanel } from './face-panel.ts';
import { showOwnFace } from './faces.ts';
import { pictureTool } from './picture-tool.ts';
import '../chat.ts';

vi.mock(import('#page/page-flags.ts'), async (original) => ({ ...(await original()), CHAT_WINDOW: true }));
const heard: unknown[] = [];
/** The chats ask for other things meanwhile. */
const answerSaves = (answer: () => ReturnType<typeof server.answer>): void => {
  server.answer = ({ path }) => (path === '/api/member-face' ? answer() : {});
};

beforeAll(async () => {
  showChatWindow();
  new BroadcastChannel('zunt-contact-faces').addEventListener('message', ({ data }) => heard.push(data));
  await messagesWindow();
});
beforeEach(() => {
  Object.assign(state, { profile: 'anna', ownFace: '/avatars/bun.svg' });
  heard.length = 0;
  showFacePanel(true);
});

test('in a colleague’s chats the words and the picture are theirs, and the page says so', () => {
  const [before, own] = [
    { identity: state.identity, mailboxes: state.mailboxes },
    { id: 'anna', displayName: 'Anna Berg' },
  ];
  Object.assign(state, { identity: { id: 'p', name: 'Anna Berg' }, mailboxes: [own, { id: 'jonas', displayName: 'Jonas Weber' }] });
  const said = (profile: string): unknown[] => {
    state.profile = profile;
    showOwnFace();
    showDraft();
    return [$('#teamMessageBody').placeholder, $('#chatMe').title, $('#chatFaceHeading').textContent];
  };
  expect(said('jonas')).toEqual(['Message as Jonas Weber', 'Picture of Jonas Weber', 'Picture of Jonas Weber']);
  expect(said('anna')).toEqual(['Message', 'My picture', 'My picture']);
  Object.assign(state, before);
});

test('a picture that is saved after another mailbox was chosen belongs to the first, and leaves the panel open', async () => {
  let answer = (_: object): void => {};
  answerSaves(() => new Promise((resolve) => (answer = resolve)));
  const saving = saveOwnFace({ avatar: 'bob' });
  await vi.waitFor(() => expect(server.asked.map(({ body }) => body)).toContainEqual({ profile: 'anna', avatar: 'bob' }));
  Object.assign(state, { profile: 'jonas', ownFace: '', messageDirectory: [{ id: 'anna', name: 'Anna', address: 'anna@zunt.example' }] });
  answer({ face: '/avatars/bob.svg' });
  await saving;
  expect([state.ownFace, state.messageDirectory[0]!.face, $('#chatFacePanel').hidden]).toEqual(['', '/avatars/bob.svg', false]);
  await vi.waitFor(() => expect(heard).toEqual([{ type: 'member-picture', profile: 'anna' }]));
});

test('a removal that fails leaves the picture, and no window hears of it', async () => {
  answerSaves(() => ({ status: 409, error: 'Not now.' }));
  await saveOwnFace();
  expect([state.ownFace, notices().at(-1), $('#chatFacePanel').hidden]).toEqual(['/avatars/bun.svg', 'Not now.', false]);
  expect(heard).toEqual([]);
});

test('a picture whose answer was lost does not come back over a later choice', async () => {
  const answers: ((answer: object | Error) => void)[] = [];
  server.asked = [];
  answerSaves(() => new Promise((resolve) => answers.push(resolve as (answer: object | Error) => void)));
  const saving = saveOwnFace({ avatar: 'bob' });
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  const removing = saveOwnFace();
  answers[0]!(new TypeError('No line'));
  await vi.waitFor(() => expect(answers).toHaveLength(2));
  answers[1]!({ face: '' });
  await Promise.all([saving, removing]);
  expect([server.asked.flatMap(({ path, method }) => (path === '/api/member-face' ? method : [])), state.ownFace]).toEqual([
    ['PUT', 'DELETE'],
    '',
  ]);
});

test('what is saved of a photo is what is seen, without the white behind it', async () => {
  const photo = Object.assign(document.createElement('canvas'), { width: 300, height: 200 });
  const pen = photo.getContext('2d')!;
  pen.fillStyle = '#fff';
  pen.fillRect(0, 0, 300, 200);
  pen.fillStyle = '#7f172a';
  pen.fillRect(100, 50, 100, 100);
  answerSaves(() => ({ face: '/saved' }));
  const file = await new Promise<Blob>((resolve) => photo.toBlob((blob) => resolve(blob!)));
  const openTool = async (): Promise<HTMLDialogElement> => {
    await pictureTool(file);
    return document.querySelector<HTMLDialogElement>('.chat-picture-tool')!;
  };
  const tool = await openTool();
  expect(tool.querySelector<HTMLInputElement>('[type=checkbox]')!.checked).toBe(true);
  [...tool.querySelectorAll('button')].at(-1)!.click();
  await vi.waitFor(() => expect(tool.isConnected).toBe(false));
  const saved = new Image();
  saved.src = String(server.asked.findLast(({ method }) => method === 'PUT')!.body.photo);
  await saved.decode();
  pen.clearRect(0, 0, 300, 200);
  pen.drawImage(saved, 0, 0, 200, 200);
  const alphaAt = (x: number, y: number): number => pen.getImageData(x, y, 1, 1).data[3]!;
  expect([saved.width, alphaAt(10, 10), alphaAt(100, 100)]).toEqual([512, 0, 255]);
  expect([state.ownFace, $('#chatFacePanel').hidden]).toEqual(['/saved', true]);

  // Who leaves it before the answer is there keeps the panel.
  showFacePanel(true);
  const left = await openTool();
  answerSaves(() => ({ face: '/saved late' }));
  [...left.querySelectorAll('button')].at(-1)!.click();
  left.close();
  await vi.waitFor(() => expect(state.ownFace).toBe('/saved late'));
  expect($('#chatFacePanel').hidden).toBe(false);
});

test('a picture that is saved late closes no panel that was opened anew, or in which the next one is looked for', async () => {
  const late: (() => void)[] = [];
  answerSaves(() => new Promise((resolve) => late.push(() => resolve({ face: '/avatars/bob.svg' }))));
  const save = async (meanwhile: () => void): Promise<boolean> => {
    const saving = saveOwnFace({ avatar: 'bob' });
    await vi.waitFor(() => expect(late).toHaveLength(1));
    meanwhile();
    late.pop()!();
    await saving;
    return !$('#chatFacePanel').hidden;
  };
  const openAnew = (): void => {
    showFacePanel(false);
    showFacePanel(true);
  };
  expect([await save(openAnew), await save(() => $('#chatFaceQuery').focus()), await save(() => $('#chatFacePhoto').focus())]).toEqual([
    true,
    true,
    false,
  ]);
});
