/*
 * Decides whether a requested return may be stored, by comparing it with the sale and the sale's
 * earlier returns. Products and promotion groups are checked first, then `refundOf` calculates the
 * refund, and finally the payments are compared with it. The first failed check ends the request
 * through `refuse`. The code here only reads, so a refused return leaves the sale, stock and shift
 * as they were.
 */
import { round, sum } from '../amounts';
import { isFields } from '../http/fields';
import { refuse } from '../http/request';
import { amountOwed, type StoredInvoice, type StoredLine } from '../sales/invoice-book';
import { isAgainstDebt, type ReturnedProduct, type ReturnRequest } from './read-return';
import { isNotReturnable, refundOf, type Family, type RefundAmount } from './refund-of';
import { returnsOfLine, unitsLeft } from './returned-before';

/**
 * Refuses a return if the products weren't sold or have already been returned, or if the refund doesn't match the
 * products. Otherwise, returns the correct refund.
 */
export function checkReturn(
  request: ReturnRequest,
  earlier: readonly StoredInvoice[],
  family: Family,
): RefundAmount {
  const { sale, products, groupIds } = request;
  // An empty product list is refused here too, because `every` is true for an empty array.
  if (products.every(({ quantity, cheaperQuantity }) => quantity + cheaperQuantity <= 0)) {
    refuse(400, 'The return contains no products.');
  }
  for (const { line } of products) checkLine(line, products, earlier);
  // A stored return keeps the promotion groups it took back, so the groups of earlier returns
  // can't be returned again.
  const returnedGroups = earlier.flatMap(({ promotionGroups }) => promotionGroups.filter(isFields));
  for (const id of groupIds) {
    const isSold = sale.promotionGroups.some((group) => isFields(group) && group.id === id);
    if (!isSold || returnedGroups.some((group) => group.id === id)) {
      refuse(409, 'These products were not sold with this promotion, or were returned before.');
    }
  }
  return checkPayments(request, refundOf(request, earlier, family));
}

function checkLine(
  line: StoredLine,
  products: readonly ReturnedProduct[],
  earlier: readonly StoredInvoice[],
) {
  // The same line can appear in several items, so their units are added up before the comparison.
  const items = products.filter((item) => item.line === line);
  const units = sum(items.map(({ quantity, cheaperQuantity }) => quantity + cheaperQuantity));
  // Without this check, a negative item could offset another one in the sum: 5 and -3 would pass
  // as 2.
  const isNegative = items.some(({ quantity, cheaperQuantity }) => quantity < 0 || cheaperQuantity < 0);
  if (isNegative || round(units - unitsLeft(line, earlier), 6) > 0) {
    refuse(409, `More of '${line.name}' is returned than was sold.`);
  }
  if (units > 0 && isNotReturnable(line)) {
    refuse(400, `'${line.name}' can't be returned, because the customer knows its codes.`);
  }
  checkTracks(
    line,
    units,
    items.flatMap(({ tracks }) => tracks),
    earlier,
  );
}

function checkTracks(
  line: StoredLine,
  units: number,
  tracks: ReturnedProduct['tracks'],
  earlier: readonly StoredInvoice[],
): void {
  if (line.VariantToInvoiceTracks.length === 0) return;
  const perUnit = line.type === 'package' ? (line.VariantToInvoicePacks[0]?.rate ?? 1) : 1;
  // Tracks count single units, even for packages: 2 packages with a rate of 6 need tracks for 12.
  if (round(sum(tracks.map(({ quantity }) => quantity)) - units * perUnit, 6) !== 0) {
    refuse(400, `The chosen serial or batch numbers don't match the quantity of '${line.name}'.`);
  }
  const back = returnsOfLine(line, earlier).flatMap(({ VariantToInvoiceTracks }) => VariantToInvoiceTracks);
  for (const trackNo of new Set(tracks.map((track) => track.trackNo))) {
    const countOf = (list: ReturnedProduct['tracks']) =>
      sum(list.map((track) => (track.trackNo === trackNo ? track.quantity : 0)));
    // Earlier returns have negative quantities. Adding them to the sold quantity gives the quantity that can still be
    // returned.
    const left = countOf(line.VariantToInvoiceTracks) + countOf(back);
    // If 5 units of a batch were sold and 2 came back earlier, 5 + (-2) leaves 3, so returning 4
    // is refused.
    if (round(countOf(tracks) - left, 6) > 0) refuse(409, `${trackNo} was not sold or was returned before.`);
  }
}

function checkPayments({ sale, payments }: ReturnRequest, refund: RefundAmount): RefundAmount {
  const paid = sum(payments.map(({ amount }) => amount));
  // With two products the tolerance is 0.005 * 2 + 0.001 = 0.011, so a difference of one cent
  // passes. For the last return of a sale it is only 0.001.
  if (Math.abs(paid - refund.total) > refund.tolerance) {
    refuse(400, `The refund is ${paid.toFixed(2)}, but it should be ${refund.total.toFixed(2)}.`);
  }
  if (!sale.customer && payments.some(({ method }) => method.type === 'CreditCard')) {
    refuse(400, 'Store credit needs a customer.');
  }
  const settled = sum(payments.filter(isAgainstDebt).map(({ amount }) => amount));
  if (round(settled - amountOwed(sale)) > 0) refuse(409, 'The customer owes less than this amount.');
  return refund;
}
