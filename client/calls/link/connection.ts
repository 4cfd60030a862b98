// One connection as browsers give it: what its descriptions say, by which the two at its ends agree, and where browsers differ.
import type { IceServer } from '../rules/room.ts';
import { normalVideoLimits } from '../rules/video-quality.ts';

export interface Connection extends RTCPeerConnection {
  /** Fails once the connection is closed: browsers never end a step that it was still at. */
  whileOpen<Result>(step: Promise<Result>): Promise<Result>;
}

/** Its steps end with it: whoever waited for one that never ends would not ask the server any more. */
export function openConnection(iceServers: IceServer[]): Connection {
  // Without addresses gathered ahead: a busy Chromium now and then never tells of them, and the two would wait for ever.
  const connection = new RTCPeerConnection({ iceServers });
  const close = connection.close.bind(connection);
  const closed = new Promise<never>((_, fail) => {
    connection.close = () => {
      close();
      fail(new Error('Connection closed'));
    };
  });
  closed.catch(() => {});
  const whileOpen = <Result>(step: Promise<Result>): Promise<Result> => Promise.race([step, closed]);
  for (const name of ['createOffer', 'setLocalDescription', 'setRemoteDescription', 'addIceCandidate'] as const) {
    const take = connection[name].bind(connection) as (...given: unknown[]) => Promise<unknown>;
    Object.assign(connection, { [name]: (...given: unknown[]) => whileOpen(take(...given)) });
  }
  return Object.assign(connection, { whileOpen });
}

/** After a long break Firefox sends nothing on a connection any more, also where it calls it connected again. Chromium goes on with it. */
export const hasGivenUp = (connection: RTCPeerConnection): boolean => connection.getSenders()[0]?.transport?.state === 'failed';

/** Sets what the other side has said; false where the browser refuses it. */
export const takeDescription = (connection: RTCPeerConnection, description: RTCSessionDescriptionInit): Promise<boolean> =>
  connection.setRemoteDescription(description).then(
    () => true,
    () => false,
  );

/** So long a description waits for the first address at which this device can be reached. */
const FIRST_ADDRESS_MS = 300;
const MORE_ADDRESSES_MS = 15;

/** How the others reach this device. The first comes within milliseconds, unless the device is busy. */
export function firstAddress(connection: RTCPeerConnection): Promise<void> {
  return new Promise((resolve) => {
    setTimeout(resolve, FIRST_ADDRESS_MS);
    connection.addEventListener('icecandidate', ({ candidate }) => candidate?.protocol !== 'tcp' && setTimeout(resolve, MORE_ADDRESSES_MS));
  });
}

/** Makes out a description among all others: its session, and how often that has changed. Browsers write the name before it anew. */
export const originOf = (description: RTCSessionDescriptionInit | null): string | undefined =>
  /^o=\S+ (\S+ \S+)/m.exec(description?.sdp ?? '')?.[1];

const fingerprint = (description: RTCSessionDescriptionInit): string | undefined =>
  /a=fingerprint:\S+ (\S+)/.exec(description.sdp ?? '')?.[1];

/** Each connection proves itself by a key of its own. */
export const isFromAnother = (before: RTCSessionDescription | null, now: RTCSessionDescriptionInit): boolean =>
  !!before && fingerprint(before) !== fingerprint(now);

/** A description may be read a moment before it knows of what was found. Kind, protocol and place make out an address. */
export const holds = ({ sdp = '' }: RTCSessionDescriptionInit, { candidate }: RTCIceCandidate): boolean =>
  sdp.includes(candidate.split(' ').slice(0, 6).join(' '));

export const videoLimits = () =>
  normalVideoLimits((navigator as Navigator & { connection?: { saveData?: boolean; effectiveType?: string } }).connection);

export async function limitVideo(sender: RTCRtpSender): Promise<void> {
  try {
    const parameters = sender.getParameters();
    parameters.degradationPreference = 'balanced';
    parameters.encodings = [{ ...parameters.encodings[0], ...videoLimits() }];
    await sender.setParameters(parameters);
  } catch {
    // The browser keeps its own limits.
  }
}
