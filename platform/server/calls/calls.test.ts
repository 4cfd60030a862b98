import sharp from 'sharp';
import { expect, test, vi } from 'vitest';
import { sanitizeRichText } from '#mail/rules/sanitise.ts';
import { run } from '../base/data/database.ts';
import { personAt } from '../base/people/sessions.ts';
import { readSettings } from '../base/settings.ts';
import { testPlatform, type Visitor } from '../platform.fixture.ts';
import { iceServers } from './ice-servers.ts';

const { signedIn, visitor, platform } = testPlatform();
const anna = await signedIn('member@zunt.example');
const jonas = await signedIn('second@zunt.example');
const marta = await signedIn('third@zunt.example');

const ring = async (target = 'direct:second', requestId = crypto.randomUUID()) => {
  const { body } = await anna.post('/api/office-calls', { profile: 'member', target, requestId });
  return { id: body.call.id as string, family: `/conference/guest-api/${body.joinUrl.slice(3)}` };
};
const incoming = async (who: Visitor, profile: string) => (await who.get(`/api/office-calls/incoming?profile=${profile}`)).body.calls;
const stateOf = async (id: string) => (await anna.get(`/api/office-calls/${id}`)).body.call;

test('a call rings for whom it is meant, once, until somebody answers or nobody will', async () => {
  const requestId = crypto.randomUUID();
  const { id } = await ring('direct:second', requestId);
  expect((await ring('direct:second', requestId)).id).toBe(id);
  expect(await incoming(jonas, 'second')).toMatchObject([
    { id, fromName: 'Anna Berg', conversationKey: 'direct:member:second', audio: false },
  ]);
  expect(await incoming(marta, 'third')).toEqual([]);
  expect((await marta.get(`/api/office-calls/${id}`)).status).toBe(404);
  expect((await marta.post(`/api/office-calls/${id}/answer`, { profile: 'third', answer: 'decline' })).status).toBe(404);
  expect((await jonas.post(`/api/office-calls/${id}/hang-up`)).status).toBe(403);

  // The caller learns of the answer at once.
  const waiting = anna.get(`/api/office-calls/${id}?hold=1`);
  await jonas.post(`/api/office-calls/${id}/answer`, { profile: 'second', answer: 'decline' });
  expect((await waiting).body.call).toMatchObject({ accepted: false, declined: true, ringing: false });
  expect(await incoming(jonas, 'second')).toEqual([]);

  const given = await ring();
  await anna.post(`/api/office-calls/${given.id}/hang-up`);
  expect(await incoming(jonas, 'second')).toEqual([]);
});

test('a call that was taken back before its caller had an answer rings no longer, or never', async () => {
  const call = { profile: 'member', target: 'direct:second' };
  for (const order of [
    [false, true],
    [true, false],
  ]) {
    const requestId = crypto.randomUUID();
    for (const isGivenUp of order) await anna.post('/api/office-calls', { ...call, requestId, isGivenUp });
    expect(await incoming(jonas, 'second')).toEqual([]);
  }
  // Whoever met a colleague's call to the group, and takes theirs back, leaves it to the others.
  const target = `group:${(await anna.get('/api/message-directory?profile=member')).body.groups[0].id}`;
  const { id } = await ring(target);
  for (const isGivenUp of [false, true]) await jonas.post('/api/office-calls', { profile: 'second', target, requestId: 'met', isGivenUp });
  expect(await stateOf(id)).toMatchObject({ accepted: true });
  expect(await incoming(marta, 'third')).toMatchObject([{ id }]);
  await anna.post(`/api/office-calls/${id}/hang-up`);
});

test('a group rings on for the others, and coming in by the link counts as accepting', async () => {
  const { body } = await anna.get('/api/message-directory?profile=member');
  const group = `group:${body.groups[0].id}`;
  const { id, family } = await ring(group);
  expect(await incoming(jonas, 'second')).toMatchObject([{ id, conversationKey: group, groupName: body.groups[0].name }]);
  await anna.post(`${family}/join`, { clientId: 'anna-at-her-desk', name: 'Anna' });
  expect(await stateOf(id)).toMatchObject({ accepted: false, ringing: true });
  const { participantId } = (await jonas.post(`${family}/join`, { clientId: 'jonas-at-his-desk', name: 'Jonas' })).body;
  expect(await stateOf(id)).toMatchObject({ accepted: true });
  expect([await incoming(jonas, 'second'), (await incoming(marta, 'third')).length]).toEqual([[], 1]);
  expect(participantId).toBeTruthy();
});

test('whoever works in her manager’s mailbox is rung as herself, also by her manager, and answers for nobody else', async () => {
  const { database } = platform;
  run(database, "insert into mailbox_people values ('member', ?)", personAt(database, 'third@zunt.example')!.id);
  /** For which mailbox a call rings. */
  const rung = async (who: Visitor, profile: string, id: string) =>
    (await incoming(who, profile)).flatMap((call: { id: string; profileId: string }) => (call.id === id ? [call.profileId] : []));
  const { id, family } = await ring('direct:third');
  expect([await rung(marta, 'member', id), await rung(anna, 'member', id)]).toEqual([['third'], []]);
  // She comes in by the link.
  await enter(anna, family, 'anna-at-her-desk');
  await enter(marta, family, 'marta-at-her-desk');
  expect([await rung(marta, 'third', id), await stateOf(id)]).toMatchObject([[], { accepted: true, ringing: false }]);
  await anna.post(`/api/office-calls/${id}/hang-up`);
  const { calls } = (await marta.get('/api/messages/calls?profile=third')).body;
  expect(calls.find((call: { id: string }) => call.id === id).missed).toBe(false);

  const { body } = await jonas.post('/api/office-calls', { profile: 'second', target: 'group:tower', requestId: crypto.randomUUID() });
  const group = body.call.id as string;
  expect(await rung(marta, 'member', group)).toEqual(['third']);
  await marta.post(`/api/office-calls/${group}/answer`, { profile: 'third', answer: 'decline' });
  expect([await rung(marta, 'member', group), await rung(anna, 'member', group)]).toEqual([[], ['member']]);
  await jonas.post(`/api/office-calls/${group}/hang-up`);
  run(database, "delete from mailbox_people where mailbox = 'member' and person <> ?", personAt(database, 'member@zunt.example')!.id);
});

test('only who was called, heard it and did not answer has missed a call', async () => {
  const missed = async (who: Visitor, profile: string, id: string) =>
    (await who.get(`/api/messages/calls?profile=${profile}`)).body.calls.find((call: { id: string }) => call.id === id).missed;
  const hangUp = (id: string) => anna.post(`/api/office-calls/${id}/hang-up`);
  const direct = await ring();
  expect(await missed(jonas, 'second', direct.id)).toBe(false);
  await hangUp(direct.id);
  expect([await missed(jonas, 'second', direct.id), await missed(anna, 'member', direct.id)]).toEqual([true, false]);

  const unread = async (who: Visitor, profile: string) =>
    (await who.get(`/api/messages/latest?profile=${profile}`)).body.latest['group:tower'].unread;
  const before = [await unread(jonas, 'second'), await unread(marta, 'third')];
  for (const answer of ['accept', 'decline']) {
    const group = await ring('group:tower');
    await jonas.post(`/api/office-calls/${group.id}/answer`, { profile: 'second', answer });
    // The others' devices go on ringing.
    expect((await marta.get(`/api/office-calls/${group.id}`)).body.call.ringing).toBe(true);
    await hangUp(group.id);
    expect([await missed(jonas, 'second', group.id), await missed(marta, 'third', group.id)]).toEqual([false, true]);
  }
  expect([await unread(jonas, 'second'), await unread(marta, 'third')]).toEqual([before[0], before[1] + 2]);

  const block = (action: string) => jonas.post('/api/messages/conversation', { profile: 'second', target: 'direct:member', action });
  await block('block');
  const blocked = await ring();
  await hangUp(blocked.id);
  expect(await missed(jonas, 'second', blocked.id)).toBe(false);
  await block('unblock');
});

const enter = async (who: Visitor, family: string, clientId: string) => ({
  clientId,
  ...(await who.post(`${family}/join`, { clientId, name: clientId })).body,
});
const poll = (who: Visitor, family: string, { clientId, participantId }: { clientId: string; participantId: string }) =>
  who.get(`${family}/signals?${new URLSearchParams({ clientId, participantId })}`);

test('a call can be joined while it rings or somebody is there, and who comes as its caller hangs up is told so', async () => {
  const openCalls = async () => (await jonas.get('/api/messages?profile=second&target=direct:member')).body.openCalls;
  const { id, family } = await ring();
  const code = family.split('/').at(-1)!;
  const isOpen = async () => (await jonas.get(`/api/office-calls/open/${code}`)).body.isOpen;
  expect([await openCalls(), await isOpen()]).toEqual([[code], true]);
  await jonas.post(`/api/office-calls/${id}/answer`, { profile: 'second', answer: 'accept' });
  const his = await enter(jonas, family, 'jonas-at-his-desk');
  // The caller may still be asked for the camera.
  const waiting = poll(jonas, family, his);
  await anna.post(`/api/office-calls/${id}/hang-up`);
  expect(await waiting).toMatchObject({ status: 410, body: { error: 'Anna Berg has hung up' } });
  await jonas.post(`${family}/leave`, his);
  expect([await openCalls(), await isOpen()]).toEqual([[], false]);

  // Whoever has met somebody there goes by themselves, and a guest's room stays open.
  const again = await ring();
  const hers = await enter(anna, again.family, 'anna-at-her-desk');
  const met = await enter(jonas, again.family, 'jonas-at-his-desk');
  await poll(jonas, again.family, met);
  await anna.post(`${again.family}/leave`, hers);
  expect((await poll(jonas, again.family, met)).status).toBe(200);
  expect(await openCalls()).toEqual([again.family.split('/').at(-1)]);
});

test('whoever accepted and closed the call before they were in is awaited no longer, unless the page is there again in a moment', async () => {
  const clientId = 'jonas-at-his-desk';
  /** Anna waits in the room by then. */
  const accept = async () => {
    const { id, family } = await ring();
    await jonas.post(`/api/office-calls/${id}/answer`, { profile: 'second', answer: 'accept' });
    return { family, hers: await enter(anna, family, 'anna-at-her-desk') };
  };
  const [closed, loadedAgain, asksForCamera] = [await accept(), await accept(), await accept()];
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  for (const { family } of [closed, loadedAgain]) await jonas.post(`${family}/leave`, { clientId, participantId: '', mayReturn: true });
  const his = await enter(jonas, loadedAgain.family, clientId);
  const late = { clientId: 'jonas-on-his-phone' };
  await jonas.post(`${asksForCamera.family}/leave`, { ...late, participantId: '', mayReturn: true });
  await jonas.post(`${asksForCamera.family}/back`, late);
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  expect(await poll(anna, closed.family, closed.hers)).toMatchObject({ status: 410, body: { error: 'Jonas Weber has hung up' } });
  await anna.post(`${loadedAgain.family}/message`, { ...loadedAgain.hers, text: 'Hello', requestId: 'hello' });
  expect((await poll(jonas, loadedAgain.family, his)).status).toBe(200);
  await enter(jonas, asksForCamera.family, late.clientId);
  expect((await poll(anna, asksForCamera.family, asksForCamera.hers)).status).toBe(200);
});

test('a caller is told who has gone before they were seen, also where the caller’s own camera came too late, and waits for the others of a group or a meeting', async () => {
  const short = await ring();
  const waits = await enter(anna, short.family, 'anna-at-her-desk');
  const waiting = poll(anna, short.family, waits);
  await jonas.post(`/api/office-calls/${short.id}/answer`, { profile: 'second', answer: 'accept' });
  await jonas.post(`${short.family}/leave`, await enter(jonas, short.family, 'jonas-at-his-desk'));
  await waiting;
  expect(await poll(anna, short.family, waits)).toMatchObject({ status: 410, body: { error: 'Jonas Weber has hung up' } });

  const accepted = await ring();
  await jonas.post(`/api/office-calls/${accepted.id}/answer`, { profile: 'second', answer: 'accept' });
  await jonas.post(`${accepted.family}/leave`, await enter(jonas, accepted.family, 'jonas-at-his-desk'));
  const late = await enter(anna, accepted.family, 'anna-at-her-desk');
  expect(await poll(anna, accepted.family, late)).toMatchObject({ status: 410, body: { error: 'Jonas Weber has hung up' } });

  const group = await ring('group:tower');
  const hers = await enter(anna, group.family, 'anna-at-her-desk');
  const first = await enter(jonas, group.family, 'jonas-at-his-desk');
  await poll(jonas, group.family, first);
  expect((await poll(anna, group.family, hers)).body.ringsOn).toBeUndefined();
  await jonas.post(`${group.family}/leave`, first);
  expect((await poll(anna, group.family, hers)).body).toMatchObject({ participants: [{ name: 'anna-at-her-desk' }], ringsOn: true });
  await anna.post(`${group.family}/leave`, hers);
  expect((await incoming(marta, 'third')).map((call: { id: string }) => call.id)).not.toContain(group.id);

  // People were invited to a meeting, and come back to it.
  const { joinUrl } = (await anna.post('/api/conference-invitations', { profile: 'member', room: 'HARBOUR15', title: '' })).body;
  const meeting = `/conference/guest-api/${joinUrl.split('/').at(-1)}`;
  const stays = await enter(anna, meeting, 'anna-at-her-desk');
  await jonas.post(`${meeting}/leave`, await enter(jonas, meeting, 'jonas-at-his-desk'));
  expect((await poll(anna, meeting, stays)).body.ringsOn).toBe(true);
});

test('devices in a room find each other by signals that come once, and nobody speaks for another', async () => {
  const { family } = await ring();
  const enter = async (clientId: string, name: string) => {
    const { body } = await visitor().post(`${family}/join`, { clientId, name });
    return { clientId, ...body } as { clientId: string; participantId: string; participants: { id: string; name: string }[] };
  };
  const poll = ({ clientId, participantId }: { clientId: string; participantId: string }, ack = '') =>
    visitor().get(`${family}/signals?${new URLSearchParams({ clientId, participantId, delivery: 'ack', ack })}`);
  const one = await enter('the-first-client', 'One');
  // The answer to the join was lost: the same device is not there twice.
  expect((await enter('the-first-client', 'One')).participantId).toBe(one.participantId);
  const two = await enter('the-second-client', 'Two');
  expect(two.participants).toEqual([{ id: one.participantId, name: 'One' }]);

  const offer = { ...two, to: one.participantId, type: 'offer', payload: { sdp: 'v=0' }, requestId: 'r1' };
  const waiting = poll(one);
  for (let time = 0; time < 2; time += 1) expect((await visitor().post(`${family}/signal`, offer)).status).toBe(200);
  const { signals, participants } = (await waiting).body;
  expect(signals).toMatchObject([{ from: two.participantId, type: 'offer', payload: { sdp: 'v=0' } }]);
  expect(participants).toHaveLength(2);
  expect((await poll(one)).body.signals).toHaveLength(1);
  await visitor().post(`${family}/signal`, { ...offer, type: 'candidate', requestId: 'r2' });
  expect((await poll(one, signals[0].id)).body.signals).toMatchObject([{ type: 'candidate' }]);
  await visitor().post(`${family}/signal`, offer);
  expect((await poll(one)).body.signals).toHaveLength(1);

  expect((await visitor().post(`${family}/signal`, { ...offer, clientId: 'somebody-else-now', requestId: 'r3' })).status).toBe(410);
  await visitor().post(`${family}/message`, { ...two, text: 'Bye', requestId: 'r4' });
  await visitor().post(`${family}/leave`, two);
  // Last words arrive, offers of who has gone do not.
  expect((await poll(one)).body).toMatchObject({
    participants: [{ name: 'One' }],
    signals: [{ type: 'chat', payload: { name: 'Two', text: 'Bye' } }],
  });
  expect((await poll(two)).status).toBe(410);
  expect((await visitor().get('/conference/guest-api/0000000000/config')).status).toBe(404);
});

test('whoever talks already stays in the call though the line swallows their first question for signals', async () => {
  const { family } = await ring();
  const join = async (clientId: string) => ({ clientId, ...(await visitor().post(`${family}/join`, { clientId, name: clientId })).body });
  const [hers, his] = [await join('her-page-on-the-line'), await join('his-page-on-the-line')];
  const offer = { ...his, to: hers.participantId, type: 'offer', payload: {}, requestId: 'o1' };
  await visitor().post(`${family}/signal`, offer);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 });
  const asked = new URLSearchParams({ clientId: hers.clientId, participantId: hers.participantId });
  const { participants } = (await visitor().get(`${family}/signals?${asked}`)).body;
  vi.useRealTimers();
  expect(participants).toHaveLength(2);
});

test('whose page ends in a call may be back in a moment, and has left only then', async () => {
  const { family } = await ring();
  const join = async (clientId: string) => (await visitor().post(`${family}/join`, { clientId, name: clientId })).body;
  const others = async () => (await join('somebody-who-looks')).participants.map(({ name }: { name: string }) => name);
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const endPage = async (clientId: string) => {
    const { participantId } = await join(clientId);
    await visitor().post(`${family}/leave`, { clientId, participantId, mayReturn: true });
  };
  await endPage('who-loads-it-again');
  await endPage('who-closes-the-page');
  expect(await others()).toHaveLength(2);
  await join('who-loads-it-again');
  await vi.advanceTimersByTimeAsync(8000);
  expect(await others()).toEqual(['who-loads-it-again']);
  vi.useRealTimers();
});

test('what is written in a call while somebody loads their page again reaches them, and once', async () => {
  const { family } = await ring();
  const join = async (clientId: string) => ({ clientId, ...(await visitor().post(`${family}/join`, { clientId, name: clientId })).body });
  const write = (who: object, text: string, requestId: string) => visitor().post(`${family}/message`, { ...who, text, requestId });
  const heardBy = async ({ clientId, participantId }: { clientId: string; participantId: string }) =>
    (await visitor().get(`${family}/signals?${new URLSearchParams({ clientId, participantId })}`)).body.signals.map(
      ({ payload }: { payload: { text: string } }) => payload.text,
    );
  const [hers, his] = [await join('her-page-in-the-call'), await join('his-page-in-the-call')];
  for (const who of [hers, his]) await heardBy(who);
  await write(his, 'Are you there?', 'q1');
  await write(hers, 'One moment', 'a1');
  const again = await join('her-page-in-the-call');
  expect(again.participantId).not.toBe(hers.participantId);
  expect(await heardBy(again)).toEqual(['Are you there?']);
  await write(again, 'One moment', 'a1');
  expect(await heardBy(his)).toEqual(['One moment']);
});

test('two who ring each other at the same moment are in one call', async () => {
  const hers = await ring();
  const his = (await jonas.post('/api/office-calls', { profile: 'second', target: 'direct:member', requestId: crypto.randomUUID() })).body;
  expect(his).toEqual({ call: { id: hers.id, accepted: true }, joinUrl: hers.family.replace('/conference/guest-api', '/c') });
  expect(await stateOf(hers.id)).toMatchObject({ accepted: true, ringing: false });
  expect(await incoming(anna, 'member')).toEqual([]);
});

test('a room is full with twelve, and nobody fills it with people whom they made up', async () => {
  const joinFrom = async (family: string, who: Visitor, count: number, network = '') => {
    const statuses = [];
    for (let place = 0; place < count; place += 1) {
      const client = { clientId: `client-${crypto.randomUUID()}`, name: 'Guest' };
      statuses.push((await who.post(`${family}/join`, client, network ? { 'X-Forwarded-For': network } : {})).status);
    }
    return statuses;
  };
  const { family } = await ring();
  const statuses = [];
  for (let count = 1; count <= 13; count += 1) statuses.push(...(await joinFrom(family, visitor(), 1, `198.51.100.${count}`)));
  expect(statuses).toEqual([...Array(12).fill(200), 409]);

  const other = (await ring()).family;
  const guest = visitor();
  expect(await joinFrom(other, guest, 9)).toEqual(Array(9).fill(200));
  const { participants } = (await anna.post(`${other}/join`, { clientId: 'anna-at-her-desk', name: 'Anna' })).body;
  expect(participants).toHaveLength(2);

  const third = (await ring()).family;
  const strangers = [];
  for (let count = 1; count <= 7; count += 1) strangers.push(...(await joinFrom(third, visitor(), 1, '203.0.113.7')));
  expect(strangers).toEqual([...Array(6).fill(200), 409]);
  expect((await anna.post(`${third}/join`, { clientId: 'anna-at-her-desk', name: 'Anna' })).status).toBe(200);
});

test('what waits for somebody in a call is no store for others', async () => {
  const { family } = await ring();
  const enter = async (clientId: string) =>
    (await visitor().post(`${family}/join`, { clientId, name: 'Guest' })).body.participantId as string;
  const [from, to] = [await enter('the-first-client'), await enter('the-second-client')];
  const signal = { clientId: 'the-first-client', participantId: from, to, type: 'candidate', payload: 'x'.repeat(90_000) };
  const statuses = [];
  for (let count = 0; count < 7; count += 1)
    statuses.push((await visitor().post(`${family}/signal`, { ...signal, requestId: `r${count}` })).status);
  expect(statuses).toEqual([200, 200, 200, 200, 200, 429, 429]);
  // Words that would not reach everybody are refused, not dropped.
  const words = { clientId: 'the-first-client', participantId: from, text: 'x'.repeat(10_000) };
  const said = [];
  for (let count = 0; count < 6; count += 1)
    said.push((await visitor().post(`${family}/message`, { ...words, requestId: `m${count}` })).status);
  expect(said).toEqual([200, 200, 200, 200, 429, 429]);
});

test('only who was invited answers an invitation, and only who sent it changes it', async () => {
  const wanted = {
    profile: 'member',
    invitee: { profileId: 'second' },
    startsAt: '2031-03-05T13:00Z',
    timeZone: 'Europe/Vienna',
    channel: 'message',
  };
  const { invitation } = (await anna.post('/api/meeting-invitations', wanted)).body;
  expect(invitation).toMatchObject({ when: 'Wednesday, 5 March 2031, 14:00 · Europe/Vienna', sent: true, inviterName: 'Anna Berg' });
  const answer = (who: Visitor, profile: string) =>
    who.post(`/api/meeting-invitations/${invitation.id}/respond`, { profile, response: 'accept', proposedAt: '' });
  expect([(await answer(anna, 'member')).status, (await answer(marta, 'third')).status]).toEqual([404, 404]);
  expect((await answer(jonas, 'second')).body.invitation).toMatchObject({ status: 'accepted', sent: false });
  await jonas.post(`/api/meeting-invitations/${invitation.id}?profile=second`, {}, {}, 'DELETE');
  expect((await jonas.get('/api/meeting-invitations?profile=second')).body.invitations).toHaveLength(1);
  expect((await jonas.post(`/api/meeting-invitations/${invitation.id}/picture`, { profile: 'second', picture: '' })).status).toBe(404);
  expect((await anna.post(`/api/meeting-invitations/${invitation.id}/picture`, { profile: 'member', picture: '' })).status).toBe(400);
});

test('a mail that invites says when in its words and in its picture, as its reader lets them through', async () => {
  const wanted = { profile: 'member', invitee: { email: 'guest@x.example' }, startsAt: '2031-03-05T13:00Z', channel: 'email' };
  const { invitation } = (await anna.post('/api/meeting-invitations', wanted)).body;
  const drawn = await sharp({ create: { width: 1200, height: 630, channels: 3, background: 'white' } })
    .png()
    .toBuffer();
  const picture = `data:image/png;base64,${drawn.toString('base64')}`;
  const { email } = (await anna.post(`/api/meeting-invitations/${invitation.id}/picture`, { profile: 'member', picture })).body;
  const { html, plain } = sanitizeRichText(email.html);
  expect(plain).toContain('Wednesday, 5 March 2031, 13:00 · UTC');
  expect(html.includes(`src="${picture}"`)).toBe(true);
  expect(html).toMatch(/background-color:#7f172a;color:#ffffff[^>]*>Join the meeting/);
});

test('a device gets a password for the relay servers that ends by itself', () => {
  const settings = readSettings({ STUN_SERVERS: 'stun:a', TURN_SERVERS: 'turn:b turns:c', TURN_SECRET: 'shared' });
  expect(iceServers(settings, 0)).toEqual([
    { urls: ['stun:a'] },
    { urls: ['turn:b', 'turns:c'], username: '43200:zunt', credential: 'HfpcFRDusVwx0Nzb5wgyKbyVHaM=' },
  ]);
  expect(iceServers(platform.settings)).toHaveLength(1);
});

test('members meet in a room by its name, also with the guests whom one of them invites', async () => {
  const room = '/api/conferences/%20harbour14';
  const hers = (await anna.post(`${room}/join`, {})).body;
  expect(hers).toMatchObject({ room: 'HARBOUR14', participants: [] });
  const invitation = { profile: 'member', room: 'Harbour14', title: 'Terrace' };
  const { joinUrl, message } = (await anna.post('/api/conference-invitations', invitation)).body;
  expect(message).toContain(joinUrl);
  const family = `/conference/guest-api/${joinUrl.split('/').at(-1)}`;
  const guest = { clientId: 'the-guest-of-anna', name: 'Felix' };
  expect((await visitor().post(`${family}/join`, guest)).body.participants).toEqual([{ id: hers.participantId, name: 'Anna Berg' }]);

  // Nobody speaks or listens for another.
  const { participantId } = hers;
  for (const answer of [
    await jonas.post(`${room}/message`, { participantId, text: 'Hello', requestId: 'r1' }),
    await jonas.get(`${room}/signals?participantId=${participantId}`),
    await jonas.post(`${room}/leave`, { participantId }),
  ])
    expect(answer.status).toBe(410);
  expect((await visitor().post(`${room}/join`, {})).status).toBe(401);
  expect((await anna.post('/api/conferences//join', {})).body.error).toBe('Enter the name of a room.');
  await anna.post(`${room}/leave`, { participantId });
  expect((await anna.get(`${room}/signals?participantId=${participantId}`)).status).toBe(410);
});
