/*
 * Runs good and bad addresses through the check together and expects exactly the good ones back,
 * in their original order.
 */
import { expect, it } from 'vitest';
import { isNetworkAddress } from './is-network-address';

it('accepts a printer’s address only if it is a valid IPv4 address or host name', () => {
  const addresses = ['192.168.1.50', '10.0.0.255', 'kitchen-printer.local'];
  const slips = [
    '',
    '192.168.1',
    '192.168.1.500',
    '192.168..50',
    '192.168.1.50:9100',
    'in the kitchen',
    'المطبخ',
  ];
  expect([...addresses, ...slips].filter(isNetworkAddress)).toEqual(addresses);
});
