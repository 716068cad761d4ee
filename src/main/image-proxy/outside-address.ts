import { BlockList, isIPv6 } from 'node:net';

/** This machine, its local networks, and addresses that reach many machines at once. */
const INSIDE_V4: [address: string, prefix: number][] = [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10], // shared by a provider's customers, and used by VPNs
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['224.0.0.0', 4],
  ['240.0.0.0', 4],
];

const INSIDE_V6: [address: string, prefix: number][] = [
  ['::', 96],
  ['64:ff9b:1::', 48],
  ['2001::', 32], // Teredo (2001::) and 6to4 (2002::) can contain inside IPv4 addresses
  ['2002::', 16],
  ['fc00::', 7],
  ['fe80::', 10],
  ['fec0::', 10],
  ['ff00::', 8],
];

const inside = new BlockList(); // also checks IPv4 addresses in the form "::ffff:…"
for (const [address, prefix] of INSIDE_V4) {
  inside.addSubnet(address, prefix);
  inside.addSubnet(`64:ff9b::${address}`, 96 + prefix, 'ipv6'); // NAT64: IPv4 from networks without it
}
for (const [address, prefix] of INSIDE_V6) inside.addSubnet(address, prefix, 'ipv6');

/** Whether an IP address belongs to the internet. */
export function isOutside(address: string): boolean {
  return !inside.check(address, isIPv6(address) ? 'ipv6' : 'ipv4');
}
