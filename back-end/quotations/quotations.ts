/*
 * Stores quotations in the memory of the merchant and returns them, combined with current data,
 * through routes. A saved body stays unchanged in `written`. `quotationRecord` adds the customer,
 * location, company and products when a quotation is read, so later changes to these show up in
 * old quotations. The list route filters with `matches`, sorts, cuts out a page and converts just
 * that page. Filtering and sorting read times through `timeOf`, which depends on the date checks
 * made before saving.
 */
import { Hono } from 'hono';
import { localTimeText } from '../calendar';
import { variantRecord, viewWithoutTax } from '../catalogue/records';
import { customerRecord } from '../customers/customer-record';
import { isFields, listOf, numberOf, textOf, type Fields } from '../http/fields';
import { bodyOf, idParam, pageOf, refuse } from '../http/request';
import type { Identified } from '../sign-in/identified';
import type { Merchant } from '../state';
import type { Quotation } from './quotation';

export function quotationRoutes(): Hono<Identified> {
  const routes = new Hono<Identified>();
  routes
    .get('/quotations', (c) => {
      const { merchant } = c.var;
      const { offset, limit } = pageOf(c, 10);
      // `filter` returns a new array, so sorting doesn't reorder the merchant's own list.
      // Quotations with the same creation time are ordered by descending ID.
      const found = merchant.quotations
        .filter((quotation) => matches(merchant, quotation, c.req.query()))
        .sort((a, b) => timeOf(b, 'createdAt').localeCompare(timeOf(a, 'createdAt')) || b.id - a.id);
      const page = found.slice(offset, offset + limit);
      return c.json({ result: page.map((quotation) => quotationRecord(merchant, quotation)) });
    })
    .get('/quotations/:id', (c) => {
      const { merchant } = c.var;
      const id = idParam(c);
      const quotation = merchant.quotations.find((candidate) => candidate.id === id);
      return c.json(quotationRecord(merchant, quotation ?? refuse(404, 'Unknown quotation.')));
    })
    .post('/quotations', async (c) => {
      const written = await bodyOf(c);
      if (listOf(written.VariantToQuotations).length === 0) refuse(400, 'A quotation must contain products.');
      // `timeOf` throws an error if a time can't be parsed. The list reads these times from the
      // stored quotations, so a single invalid one would make the whole list fail. A missing time
      // becomes an empty text and is refused too.
      for (const name of ['createdAt', 'issueDate', 'expiryDate']) {
        if (Number.isNaN(Date.parse(textOf(written[name]) ?? ''))) refuse(400, `${name} must be a time.`);
      }
      return c.json({ id: addQuotation(c.var.merchant, c.var.user.name, written).id });
    })
    .get('/users-dropdownlist', (c) => c.json(c.var.merchant.staff.map(({ id, name }) => ({ id, name }))));
  return routes;
}

/**
 * Appends a quotation and returns it. The ID is the new length of the list, so IDs stay unique as
 * long as no quotation is removed. The times in `written` aren't checked here, so the caller must
 * provide valid ones.
 */
export function addQuotation({ quotations }: Merchant, issuerName: string, written: Fields): Quotation {
  const quotation = { id: quotations.length + 1, issuerName, written };
  quotations.push(quotation);
  return quotation;
}

/**
 * Builds the response for one quotation. The saved body is spread first, so the ID, the issuer,
 * the company data and the other fields set here replace fields of the same name in the body.
 */
function quotationRecord(merchant: Merchant, { id, issuerName, written }: Quotation) {
  const { company, locations, catalogue } = merchant;
  const customer = customerOf(merchant, written);
  // If the saved location isn't found, use the default location instead.
  const location =
    locations.find((candidate) => candidate.id === written.stockLocationId) ??
    locations.find(({ isDefault }) => isDefault);
  const view = viewWithoutTax(merchant);
  return {
    ...written,
    id,
    issuerName,
    ...(customer && { Customer: customerRecord(customer) }),
    StockLocation: location && {
      id: location.id,
      name: location.name,
      buildingNo: location.buildingNo,
      streetName: location.streetName,
      city: location.city,
      zipCode: location.zipCode,
    },
    companyName: company.companyName,
    companyAddress: company.companyAddress,
    companyVatNumber: company.vatNumber,
    companyLogoUrl: company.logoUrl,
    VariantToQuotations: listOf(written.VariantToQuotations)
      .filter(isFields)
      .map((line) => {
        // If the product isn't found, the line keeps its saved fields and just lacks
        // `ProductVariant`.
        const variant = catalogue.variant(numberOf(line.productVariantId) ?? 0);
        return { ...line, ...(variant && { ProductVariant: variantRecord(view, variant) }) };
      }),
  };
}

type Query = Readonly<Record<string, string | undefined>>;

/** Checks whether a quotation matches the filters of a request. Missing and empty filters are ignored. */
function matches(merchant: Merchant, quotation: Quotation, query: Query): boolean {
  const { id, issuerName, written } = quotation;
  const { timezone } = merchant.company;
  const customer = customerOf(merchant, written);
  // Include the current name of the customer and the name saved with the quotation, so that a
  // renamed customer is found by both.
  const names = [customer?.name, textOf(written.tempCustData)];
  const dayOf = (name: string) => localTimeText(new Date(timeOf(quotation, name)), timezone).slice(0, 10);
  // A quotation with ID 26 that was created at 22:30 UTC on 5 March 2024 has the number
  // Q20240306-26 in Riyadh, where it was already 6 March.
  const number = `Q${dayOf('createdAt').replaceAll('-', '')}-${id}`;
  // The expiry date is a day without a time zone. It is stored as midnight UTC, so read the day in UTC.
  const expiry = timeOf(quotation, 'expiryDate').slice(0, 10);
  const issued = dayOf('issueDate');
  return (
    contains([...names, number, customer?.mobileNumber], query.search) &&
    contains(names, query.customerName) &&
    contains([issuerName], query.issuerName) &&
    (!query.location || query.location === String(written.stockLocationId)) &&
    isBetween(expiry, query.expiryDateFromDate, query.expiryDateToDate) &&
    isBetween(issued, query.issueDateFromDate, query.issueDateToDate)
  );
}

function customerOf({ customers }: Merchant, { customerId }: Fields) {
  return customers.get(numberOf(customerId) ?? 0);
}

/**
 * Returns a saved time as UTC text in a fixed format. Texts in this format sort in order of time,
 * and their first ten characters are the day.
 */
function timeOf({ written }: Quotation, name: string): string {
  return new Date(textOf(written[name]) ?? '').toISOString();
}

/**
 * Ignores upper and lower case. An empty `part` matches even if all texts are undefined, such as
 * for a quotation without a customer.
 */
function contains(texts: readonly (string | undefined)[], part = ''): boolean {
  return part === '' || texts.some((text) => text?.toLowerCase().includes(part.toLowerCase()));
}

/**
 * Checks whether a day is in a period. The first and the last day belong to the period. All days are strings such as
 * "2024-03-05".
 */
function isBetween(day: string, from = '', to = ''): boolean {
  // An empty `from` needs no check of its own, because any text is greater than or equal to an
  // empty one. An empty `to` does, because no day is less than or equal to it.
  return day >= from && (to === '' || day <= to);
}
