// Where a visitor comes from, for limits that a stranger must not get round by changing addresses.
import { BlockList, isIP } from 'node:net';
import type { Asked } from '../base/platform.ts';

const NEAR = new BlockList();
NEAR.addSubnet('127.0.0.0', 8);
NEAR.addSubnet('10.0.0.0', 8);
NEAR.addSubnet('172.16.0.0', 12);
NEAR.addSubnet('192.168.0.0', 16);
NEAR.addAddress('::1', 'ipv6');
NEAR.addSubnet('fc00::', 7, 'ipv6');

/** The visitor's network. A neighbour may be a proxy that stands for everybody; it names the visitor last in its header. */
export function visitorNetwork(asked: Asked): string | undefined {
  const peer = asked.env?.incoming?.socket.remoteAddress ?? '127.0.0.1';
  if (!NEAR.check(peer, isIP(peer) === 6 ? 'ipv6' : 'ipv4')) return networkOf(peer);
  const named = asked.req.header('X-Forwarded-For')?.split(',').at(-1)?.trim();
  return named && networkOf(named);
}

/** Every household gets an IPv6 network of 2^64 addresses, whose first half names it. An IPv4 address stands for itself. */
function networkOf(address: string): string {
  const plain = address.replace(/^::ffff:(?=\d+\.)/i, '').replace(/%.*/, '');
  if (isIP(plain) !== 6) return plain;
  const [before = '', after = ''] = new URL(`http://[${plain}]`).hostname.slice(1, -1).split('::');
  const groupsOf = (part: string): string[] => part.split(':').filter(Boolean);
  const [first, last] = [groupsOf(before), groupsOf(after)];
  return [...first, ...Array<string>(8 - first.length - last.length).fill('0'), ...last].slice(0, 4).join(':');
}
