// Meetings by a link: members and guests, from invitations and office rooms.
import type { FrameLocator, Page } from 'playwright';
import { expect, test } from 'vitest';
import { callOf, count, guestIn, meetingLink, seesMovingPicture } from './in-calls.ts';
import { comeBackTo, PHONE, startPlatform } from './platform.ts';

const platform = await startPlatform({ camera: true });

test('a meeting is invited to, moved and declined, with its drawn picture', async () => {
  const anna = await platform.visit('member@zunt.example');
  const jonas = await platform.visit('second@zunt.example');
  // Beside the chats, the column of the desk shows invitations as pictures.
  const openChat = async (page: Page, key: string) => {
    await page.goto('/office');
    const column = page.frameLocator('#columnFrame');
    await column.locator(`[data-chat-key="${key}"]`).click();
    return column;
  };
  const [hers, his] = await Promise.all([openChat(anna, 'direct:second'), openChat(jonas, 'direct:member')]);
  // In the column the calls' button holds it.
  await hers.getByRole('button', { name: 'Calls' }).click();
  await hers.getByRole('menuitem', { name: 'Schedule call' }).click();
  await anna.keyboard.type('The lease');
  expect(await hers.locator('#chatInviteTitle').inputValue()).toBe('The lease');
  // The message may arrive before the picture is there.
  await platform.next({ path: '/api/meeting-invitations/*', method: 'POST', delay: 1500 });
  await hers.locator('[data-invite-channel="message"]').click();
  const soon = <Result>(chat: FrameLocator, look: () => Promise<Result>) =>
    expect.poll(async () => {
      await comeBackTo(chat.locator('body'));
      return look();
    });
  for (const chat of [hers, his]) {
    const picture = chat.locator('.invitation-card > img');
    await soon(chat, () => picture.count()).toBe(1);
    // The message may be drawn again meanwhile, and its picture loads in sight.
    const lookAt = (img: HTMLImageElement): number => {
      img.scrollIntoView();
      return img.naturalWidth;
    };
    await soon(chat, () => picture.evaluate(lookAt)).toBe(1200);
  }
  const answers: unknown[] = [];
  jonas.on('request', (request) => void (request.url().endsWith('/respond') && answers.push(request.postDataJSON().response)));
  await his.getByRole('button', { name: 'Another time' }).click();
  const field = his.getByLabel('The date and time that suit you');
  await field.fill('2031-03-05T09:30');
  expect(answers).toEqual([]);
  await his.getByRole('button', { name: 'Another time' }).click();
  await soon(hers, () => hers.locator('.invitation-status').textContent()).toContain('5 March 2031, 09:30');
  await his.getByRole('button', { name: 'Decline' }).click();
  for (const chat of [hers, his]) {
    await soon(chat, () => chat.locator('.invitation-status').textContent()).toBe('Declined');
    await expect.poll(() => chat.locator('.invitation-card').getByRole('button', { name: 'Join' }).count()).toBe(0);
  }
  expect(answers).toEqual(['change', 'reject']);
});

test('a call goes on over a bad line, and over a restart of the server', async () => {
  const link = await meetingLink(platform);
  const family = link.replace('/c/', '/conference/guest-api/');
  await platform.next({ path: `${family}/join`, twice: true });
  const ben = await guestIn(platform, link, 'Ben');
  // Answers to offers are lost, late and doubled.
  await platform.next({ path: `${family}/signal`, drop: true });
  await platform.next({ path: `${family}/signal`, delay: 800 });
  await platform.next({ path: `${family}/signal`, twice: true, count: 3 });
  await platform.next({ path: `${family}/signals`, drop: true });
  const eva = await guestIn(platform, link, 'Eva');
  await Promise.all([ben, eva].map((page) => seesMovingPicture(page.mainFrame())));
  await expect.poll(() => count(eva)).toMatch(/^2 \/ 12/);

  await eva.locator('#chatToggle').click();
  await platform.next({ path: `${family}/message`, drop: true });
  await eva.locator('#chatText').fill('<b>Hello</b>');
  await eva.locator('#chatText').press('Enter');
  await expect.poll(() => ben.locator('#chatUnread').textContent()).toBe('1');
  expect(await ben.locator('#chatLog > li').allTextContents()).toEqual(['Eva<b>Hello</b>']);
  await expect.poll(() => eva.locator('#chatLog > li').allTextContents()).toEqual(['You<b>Hello</b>']);

  await platform.restart(() => expect.poll(() => count(ben), { timeout: 30_000 }).toBe('Connection interrupted — reconnecting…'));
  // A device asks at once when it is online again.
  const online = (page: Page) => page.evaluate(() => void dispatchEvent(new Event('online')));
  await expect.poll(() => Promise.all([ben, eva].map(online)).then(() => count(ben)), { timeout: 30_000 }).toMatch(/^2 \/ 12/);
  await seesMovingPicture(ben.mainFrame());
  await eva.locator('#leave').click();
  await expect.poll(() => count(ben)).toMatch(/^1 \/ 12/);
  expect(await ben.locator('#videos > :not(.self)').count()).toBe(0);

  const words = 'This call has ended.';
  await platform.next({ path: `${family}/signals`, status: 410, body: { error: words } });
  await ben.locator('#welcome').waitFor();
  expect(await ben.locator('#notice').textContent()).toBe(words);
});

test('a guest is asked for a name, joins without a camera, and leaves nothing switched on', async () => {
  const link = await meetingLink(platform);
  const page = await platform.visit();
  // What an outside link says joins nobody.
  await page.goto(`${link}?answered=1&name=Eva`);
  expect(await page.locator('#guestName').inputValue()).toBe('Eva');
  expect(await page.locator('#incoming').getAttribute('class')).toContain('ringing');
  await page.locator('#guestName').fill('A');
  await page.locator('#join').click();
  await page.getByText('Enter your name').waitFor();
  await page.evaluate(() => {
    const given = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      if (wanted?.video) throw new DOMException('', 'NotAllowedError');
      const stream = await given(wanted);
      Object.assign(window, { tracks: stream.getTracks() });
      return stream;
    };
  });
  await page.locator('#guestName').fill('Eva');
  await page.locator('#join').click();
  await page.getByText('The camera is not available - you join with your microphone').waitFor();
  await page.locator('#room').waitFor();
  await page.evaluate(() => {
    const { tracks } = window as unknown as { tracks: MediaStreamTrack[] };
    addEventListener('pagehide', () => {
      sessionStorage.tracks = tracks.map(({ readyState }) => readyState).join();
    });
  });
  await page.locator('#leave').click();
  await page.locator('#welcome').waitFor();
  expect(await page.evaluate(() => sessionStorage.tracks)).toBe('ended');
  expect(await page.locator('#incoming').getAttribute('class')).not.toContain('ringing');
});

test('a phone that opens one camera at a time changes to the other, and keeps its own where that fails', async () => {
  const page = await platform.visit(undefined, PHONE);
  await page.addInitScript(() => {
    const devices = navigator.mediaDevices;
    const [open, list] = [devices.getUserMedia.bind(devices), devices.enumerateDevices.bind(devices)];
    const opened: MediaStreamTrack[] = [];
    devices.enumerateDevices = async () => [...(await list()), ...(await list())];
    devices.getUserMedia = async ({ audio, video }: MediaStreamConstraints) => {
      const isBusy =
        opened.some(({ readyState }) => readyState === 'live') || (opened.length > 1 && JSON.stringify(video).includes('user'));
      if (isBusy) throw new DOMException('', 'NotReadableError');
      const stream = await open({ audio: !!audio, video: true });
      opened.push(...stream.getVideoTracks());
      return stream;
    };
  });
  await page.goto(await meetingLink(platform));
  await page.locator('#guestName').fill('Eva');
  await page.locator('#join').click();
  const own = page.locator('#videos .self');
  await page.locator('#flip').waitFor();
  // Somebody impatient.
  await page.locator('#flip').evaluate((button: HTMLElement) => [1, 2].forEach(() => void button.click()));
  await expect.poll(() => own.getAttribute('class')).toContain('rear');
  await page.locator('#flip').click();
  await page.getByText('The other camera is not available').waitFor();
  await expect.poll(() => page.locator('#camera').getAttribute('aria-pressed')).toBe('true');
  expect(await own.getAttribute('class')).toContain('rear');
});

test('a guest who switches camera and microphone on again while the call joins is seen and heard', async () => {
  const link = await meetingLink(platform);
  const eva = await platform.visit();
  await eva.goto(link);
  await eva.locator('#guestName:focus').waitFor();
  await eva.keyboard.type('Eva');
  const flip = async () => {
    for (const button of ['#guestCamera', '#guestMicrophone']) await eva.locator(button).click();
  };
  await flip();
  await platform.next({ path: `${link.replace('/c/', '/conference/guest-api/')}/join`, delay: 2000 });
  await eva.locator('#join').click();
  await flip();
  await eva.locator('#room').waitFor();
  for (const button of ['#camera', '#microphone']) await expect.poll(() => eva.locator(button).getAttribute('aria-pressed')).toBe('true');
});

test('a guest who switches off, declines or comes back while the call joins is neither seen nor heard', async () => {
  const link = await meetingLink(platform);
  const joins = { path: `${link.replace('/c/', '/conference/guest-api/')}/join`, delay: 2000 };
  const ben = await guestIn(platform, link, 'Ben');
  const eva = await platform.visit();
  await eva.goto(link);
  await eva.locator('#guestName').fill('Eva');
  await platform.next(joins);
  await eva.locator('#join').click();
  for (const button of ['#guestCamera', '#guestMicrophone']) await eva.locator(button).click();
  await eva.locator('#room').waitFor();
  for (const button of ['#camera', '#microphone']) expect(await eva.locator(button).getAttribute('aria-pressed')).toBe('false');

  // As a browser does that keeps the page when somebody leaves it, and shows it again on their way back.
  await eva.evaluate(() => {
    for (const type of ['pagehide', 'pageshow']) dispatchEvent(new PageTransitionEvent(type, { persisted: true }));
  });
  await eva.locator('#callTone > option').first().waitFor({ state: 'attached' });
  expect(await eva.locator('#join').isEnabled()).toBe(true);

  await eva.locator('#guestName').fill('Eva');
  await platform.next(joins);
  await eva.locator('#join').click();
  await eva.locator('#decline').click();
  await expect.poll(() => eva.locator('#join').isEnabled()).toBe(true);
  expect(await eva.locator('#notice').textContent()).toBe('Call declined - this invitation still lets you join');
  expect(await eva.locator('#room').isVisible()).toBe(false);
  await expect.poll(() => count(ben)).toMatch(/^1 \/ 12/);
});

test('on a phone Back closes the chat of a call, and hangs up only when that is meant', async () => {
  const eva = await guestIn(platform, await meetingLink(platform), 'Eva', PHONE);
  await eva.locator('#chatToggle').tap();
  await eva.locator('#chatText').fill('One moment');
  await eva.goBack();
  await eva.locator('#callChat').waitFor({ state: 'hidden' });
  const answers = [false, true];
  const asked: string[] = [];
  eva.on('dialog', (question) => {
    asked.push(question.message());
    void (answers.shift() ? question.accept() : question.dismiss());
  });
  await eva.goBack();
  await expect.poll(() => asked).toEqual(['Leave this call?']);
  expect(await eva.locator('#room').isVisible()).toBe(true);
  await eva.locator('#chatToggle').tap();
  expect(await eva.locator('#chatText').inputValue()).toBe('One moment');
  await eva.goBack();
  await eva.locator('#callChat').waitFor({ state: 'hidden' });
  await eva.goBack();
  await eva.locator('#welcome').waitFor();
});

test('a private chat keeps its words in sight while somebody chooses what lies behind them', async () => {
  const anna = await platform.visit('member@zunt.example');
  const invitation = await anna.request.post('/chatixo/invite', { headers: { Origin: platform.address } });
  const eva = await guestIn(platform, invitation.url(), 'Eva', PHONE);
  await eva.locator('#more').click();
  await eva.getByRole('button', { name: 'My appearance' }).click();
  await eva.getByRole('button', { name: 'Backgrounds', exact: true }).click();
  await eva.getByRole('button', { name: 'Close backgrounds' }).waitFor();
  await eva.keyboard.press('Escape');
  await eva.getByRole('button', { name: 'Close backgrounds' }).waitFor({ state: 'hidden' });
  // Only the call is left to go back from.
  await expect.poll(() => eva.evaluate(() => history.state.zuntSteps)).toBe(1);
  const asked = eva.waitForEvent('dialog').then((question) => question.dismiss());
  await eva.goBack();
  await asked;
  expect(await eva.locator('#chatText').isVisible()).toBe(true);
});

test('who stops showing their screen stays in the call, and keeps what was recorded', async () => {
  const link = await meetingLink(platform);
  const ben = await guestIn(platform, link, 'Ben');
  const eva = await guestIn(platform, link, 'Eva', { viewport: { width: 1200, height: 675 } });
  await Promise.all([ben, eva].map((page) => seesMovingPicture(page.mainFrame())));
  await eva.evaluate(() => {
    const given = navigator.mediaDevices.getDisplayMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getDisplayMedia = async (wanted) => {
      const stream = await given(wanted);
      Object.assign(window, { shared: stream.getVideoTracks()[0] });
      return stream;
    };
    const { start } = MediaRecorder.prototype;
    MediaRecorder.prototype.start = function (slice) {
      this.addEventListener('dataavailable', ({ data }) => data.size > 0 && Object.assign(window, { hasRecorded: true }));
      start.call(this, slice);
    };
  });
  await eva.locator('#more').click();
  await eva.locator('#record').click();
  // In its first tenth of a second a recording is empty, and leaves no file.
  await eva.waitForFunction(() => 'hasRecorded' in window);
  // The screen can begin a new file: what was recorded before it is kept by then.
  const saved = eva.waitForEvent('download', { timeout: 90_000 });
  await eva.locator('#share').click();
  await expect.poll(() => eva.locator('#videos > .self').getAttribute('class')).toContain('screen');
  // The others see it up to its edges, however small it is.
  await ben.locator('#videos > :not(.self, .fills)').waitFor();
  const counts = new Set<string | null>();
  const watching = setInterval(async () => counts.add(await count(ben).catch(() => null)), 100);
  await eva.evaluate(() => (window as unknown as { shared: MediaStreamTrack }).shared.dispatchEvent(new Event('ended')));
  expect((await saved).suggestedFilename()).toMatch(/^ZUNT-[0-9a-f]{10}-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.\d{3}Z\.webm$/);
  await eva.locator('#videos > .self:not(.screen)').waitFor();
  await Promise.all([ben, eva].map((page) => seesMovingPicture(page.mainFrame())));
  clearInterval(watching);
  expect([...counts].filter((words) => !words?.startsWith('2 / 12'))).toEqual([]);
});

test('a call on the wall of an office room is joined and left by the room, which hears when it is live', async () => {
  const link = await meetingLink(platform);
  const ben = await guestIn(platform, link, 'Ben');
  const room = await platform.visit('member@zunt.example');
  await room.goto('/register');
  await room.evaluate((wall) => {
    const heard: unknown[] = [];
    const shown: MediaStream[] = [];
    addEventListener('message', ({ data }) => void (data.source === 'zunt-wall' && heard.push(data.live)));
    Object.assign(window, { heard, shown, zuntOwnCamera: (stream: MediaStream) => shown.push(stream) > 0 });
    const frame = document.createElement('iframe');
    frame.allow = 'camera; microphone';
    frame.src = `${wall}?wall=1`;
    document.body.replaceChildren(frame);
  }, link);
  const heard = () => room.evaluate(() => (window as unknown as { heard: boolean[] }).heard);
  const tell = (type: string) =>
    room.evaluate((words) => frames[0]!.postMessage({ source: 'zunt-room', name: 'Anna Berg', ...words }, location.origin), { type });
  await expect.poll(heard).toEqual([false]);
  await tell('join');
  await expect.poll(heard).toEqual([false, true]);
  const wall = await callOf(room);
  await Promise.all([wall, ben.mainFrame()].map(seesMovingPicture));
  // The room shows one's own picture in a place of its own.
  expect(await wall.locator('#videos > .self').count()).toBe(0);
  expect(await room.evaluate(() => (window as unknown as { shown: MediaStream[] }).shown.length)).toBeGreaterThan(0);
  await tell('leave');
  await expect.poll(() => count(ben)).toMatch(/^1 \/ 12/);
  await expect.poll(async () => (await heard()).at(-1)).toBe(false);
});
