import { createHmac } from 'node:crypto';
import type { IceServer } from '#calls/rules/room.ts';
import type { Settings } from '../base/settings.ts';

/** Longer than any call lasts. */
const VALID_SECONDS = 12 * 3600;

/**
 * The servers that help two devices to find each other. Those that also pass pictures and sound on know their own secret: a device gets
 * a name and password that end by themselves, and nobody keeps one that lasts.
 */
export function iceServers({ stunServers, turnServers, turnSecret }: Settings, now = Date.now()): IceServer[] {
  const username = `${Math.floor(now / 1000) + VALID_SECONDS}:zunt`;
  const credential = createHmac('sha1', turnSecret).update(username).digest('base64');
  return [
    ...(stunServers.length > 0 ? [{ urls: stunServers }] : []),
    ...(turnServers.length > 0 ? [{ urls: turnServers, username, credential }] : []),
  ];
}
