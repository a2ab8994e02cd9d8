import type { TestClient } from '../back-end/client.testing';

/** The cash in every demo register at the start of a shift. */
const OPENING_CASH = 500;

/**
 * Closes a register and returns the number of sales, the amount that customers owe, and the amount taken with each
 * payment method.
 */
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
