/** Said where a browser keeps pages from connecting devices, as phones do in their Lockdown Mode. */
export const CANNOT_CALL = 'This browser has calls switched off, as in Lockdown Mode. Allow them for this site, or use another device.';

export const canCall = (): boolean => 'RTCPeerConnection' in globalThis;
