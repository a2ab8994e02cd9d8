/*
 * Bundles the standalone functions that price sale lines, build invoices and collect stock needs
 * into one object, on top of the calculations it inherits. For a sale,
 * `mapVariantToInvoicesForSellPos` first turns the requested products into invoice rows.
 * `createPosInvoice` then builds the invoice from these rows, and `getAllUsedVariants` reads the
 * same rows to find the stock that the sale needs.
 */
import { addNumberPadding } from '../../pos-core/numbering/add-number-padding';
import { addCostsToVariantToInvoices } from './add-costs';
import {
  createPosInvoice,
  generateDisplayInvoiceNumber,
  mapPaymentInvoiceNumbers,
} from './create-pos-invoice';
import { createCustomerInvoice, createMappedCustomerInvoice } from './customer-invoice';
import { generateInvoiceSnapshot } from './invoice-snapshot';
import {
  mapEcardsToInvoiceEcards,
  mapExtrasToVariantToInvoiceExtras,
  mapPackTracks,
  mapToCompositeVariantToInvoiceParts,
  mapToVariantToInvoicePacks,
  mapToVariantToInvoiceTrackingBatches,
  mapToVariantToInvoiceTrackingSerials,
} from './map-row-parts';
import { mapCostAndTaxAfterDiscount, mapVariantToInvoicesForSellPos } from './map-sale-lines';
import { getPaymentStatus } from './payable-invoice';
import { PosInvoiceCalculationService } from './pos-invoice-calculation-service';
import { getAllUsedVariants, pushUsedVariantForSell } from './used-variants';

/**
 * Creates the invoice that the back end stores for a sale, and the customer's copy of this invoice. The class is in
 * this folder because the back end and the app share the code for calculations.
 */
export class PosInvoiceService extends PosInvoiceCalculationService {
  /**
   * These are instance fields, not methods. They are set after the parent's constructor has run,
   * and they hide a method of the same name on a subclass's prototype.
   */
  readonly mapVariantToInvoicesForSellPos = mapVariantToInvoicesForSellPos;
  readonly addCostsToVariantToInvoices = addCostsToVariantToInvoices;
  readonly getAllUsedVariants = getAllUsedVariants;
  /**
   * Changes the given list: a known `sku` gets a higher `requiredQuantity`, so adding 2 and then 3
   * units leaves one entry with 5. A new variant is copied first.
   */
  readonly pushUsedVariantForSell = pushUsedVariantForSell;

  readonly createPosInvoice = createPosInvoice;
  readonly getPaymentStatus = getPaymentStatus;
  readonly generateDisplayInvoiceNumber = generateDisplayInvoiceNumber;
  readonly mapPaymentInvoiceNumbers = mapPaymentInvoiceNumbers;
  readonly addNumberPadding = addNumberPadding;
  readonly generateInvoiceSnapshot = generateInvoiceSnapshot;
  readonly createMappedCustomerInvoice = createMappedCustomerInvoice;
  readonly createCustomerInvoice = createCustomerInvoice;

  readonly mapCostAndTaxAfterDiscount = mapCostAndTaxAfterDiscount;
  readonly mapExtrasToVariantToInvoiceExtras = mapExtrasToVariantToInvoiceExtras;
  readonly mapToCompositeVariantToInvoiceParts = mapToCompositeVariantToInvoiceParts;
  readonly mapToVariantToInvoicePacks = mapToVariantToInvoicePacks;
  readonly mapToVariantToInvoiceTrackingBatches = mapToVariantToInvoiceTrackingBatches;
  readonly mapToVariantToInvoiceTrackingSerials = mapToVariantToInvoiceTrackingSerials;
  readonly mapPackTracks = mapPackTracks;
  readonly mapEcardsToInvoiceEcards = mapEcardsToInvoiceEcards;
}

/**
 * The fields added above hold functions and no data of a sale, so callers can share this instance.
 */
export const posInvoiceService = new PosInvoiceService();
