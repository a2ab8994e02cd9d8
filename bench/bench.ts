import { run as runCommand } from '../tools/run';
import { measureCarts } from './calc/cart-bench';
import { type Figure, printFigures } from './figure';
import { measureOffline } from './offline/offline-bench';
import { measureSaleCart } from './sale/sale-cart-bench';
import { measureSell } from './sell/sell-bench';
import { soakTills } from './soak/soak-bench';
import { measureStart } from './start-bench';

/** The benchmarks that `npm run bench` runs. To run only some of them, add their names: `npm run bench start sale`. */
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
  printFigures(await measure());
}
