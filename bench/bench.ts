import { run as runCommand } from '../tools/run';
import { measureCarts } from './calc/cart-bench';
import { measureOffline } from './offline/offline-bench';
import { measureSaleCart } from './sale/sale-cart-bench';
import { measureSell } from './sell/sell-bench';
import { soakTills } from './soak/soak-bench';
import { measureStart } from './start-bench';

export interface Figure {
  readonly name: string;
  readonly value: string;
}

/** `npm run bench`: how fast the till is. Names of parts run these alone, such as `npm run bench start`. */
const parts: Record<string, () => Promise<readonly Figure[]> | readonly Figure[]> = {
  start: measureStart,
  calc: measureCarts,
  sale: measureSaleCart,
  sell: measureSell,
  offline: measureOffline,
  soak: soakTills,
};

const wanted = process.argv.slice(2);
await runCommand('ng', ['build', '--configuration', 'local']);
for (const [name, measure] of Object.entries(parts)) {
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`\n── ${name}`);
  for (const { name: what, value } of await measure()) console.log(`${what.padEnd(64)} ${value}`);
}
