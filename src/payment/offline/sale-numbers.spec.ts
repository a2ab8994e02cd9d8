import { expect, it } from 'vitest';
import { OrderNumberKey } from '../../core/app-constants';
import { LocalDatabase } from '../../offline/database/local-database';
import { takeOrderNumber } from './sale-numbers';

it('as soon as the device knows the numbers of online orders, no offline order gets one of them', async () => {
  localStorage.setItem('userSchema', '"order-numbers"');
  const database = await LocalDatabase.getDB();
  await database.config.clear();
  const take = () => takeOrderNumber(database, 6);
  // The device sells before it knows that the numbers up to 100 belong to the online orders.
  const numbers = [await take(), await take()];
  await database.config.put({ key: OrderNumberKey.START, value: 101 });
  numbers.push(await take(), await take());

  expect(numbers).toEqual([60, 61, 6101, 6102]);
});
