import { expect, it } from 'vitest';
import { OrderNumberKey } from '../../core/app-constants';
import { LocalDatabase } from '../../offline/database/local-database';
import { takeOrderNumber } from './sale-numbers';

it('when numbering offline orders, skips the numbers that are reserved for online orders', async () => {
  localStorage.setItem('userSchema', '"order-numbers"');
  const database = await LocalDatabase.getDB();
  await database.config.clear();
  const take = () => takeOrderNumber(database, 6);
  // The first two sales get the order numbers 0 and 1, because the device doesn't know yet that the numbers up to 100
  // are reserved for sales made while connected to the back end. Once the device knows, it continues at 101. Each
  // number is preceded by the register ID, which is 6 here.
  const numbers = [await take(), await take()];
  await database.config.put({ key: OrderNumberKey.START, value: 101 });
  numbers.push(await take(), await take());

  expect(numbers).toEqual([60, 61, 6101, 6102]);
});
