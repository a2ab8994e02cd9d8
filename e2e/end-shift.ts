import type { TestClient } from '../back-end/test-client';

/** Every register of the demo shops begins its shift with as much. */
const OPENING_CASH = 500;

/** Closes a register: how many sales it had, what customers owe, and what was taken by each method. */
export async function endShift(
  client: TestClient,
  registerId: number,
): Promise<{ readonly sales: unknown; readonly owed: unknown; readonly taken: Record<string, number> }> {
  const report = await client.ask('PUT', `/api/pos/registers/${registerId}/close`, { closingLogs: [] });
  const taken = (report.paymentMethods as { name: string; expected: number }[])
    .map(({ name, expected }) => [name, expected - (name === 'Cash' ? OPENING_CASH : 0)] as const)
    .filter(([, amount]) => amount !== 0);
  return {
    sales: report.numberOfTransactions,
    owed: report.postPayments,
    taken: Object.fromEntries(taken),
  };
}
