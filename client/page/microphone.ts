// One part of the site has the microphone at a time, in whichever window: what is said to one is not heard by another.
import { type Channel, openChannel } from '#windows/channel.ts';

let channel: Channel<string> | undefined;
/** One for each script, so that it does not hear itself. */
function news(): Channel<string> {
  channel ??= openChannel<string>('zunt-microphone');
  return channel;
}

/** Said before the microphone is opened. */
export const takeMicrophone = (): void => news().tell('taken');
export const whenMicrophoneTaken = (letGo: () => void): void => news().hear(letGo);
