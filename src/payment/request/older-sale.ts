import type {
  LegacySaleInvoicePayload,
  LegacySaleProduct,
} from '../../calc/service-common/pos-invoice/sale-request';
import { SellType, TaxationType, TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { PrecisionMath } from '../../core/money/precision-math';
import type { SellingPoint } from '../../products/stock/stock-availability';
import type { CartLine } from '../../sale/cart/cart-line';
import type { CartSnapshot } from '../../sale/cart/sale-cart-service';
import { mapCompositeStockRows } from './map-composite-stock-rows';
import type { SaleFacts } from './sale-facts';
import { soldCodes, type SoldTrack, soldTracks } from './sold-tracks';

export function buildOlderSale(sale: CartSnapshot, facts: SaleFacts): LegacySaleInvoicePayload {
  const { register, user, customer, salesman, payments, change, dateOfSupply } = facts;
  const { generalDiscount, priceMode } = sale;
  const tracks = soldTracks(sale.lines, register);
  return {
    notes: '',
    taxation: sale.rules.priceConfiguration.sellTaxStatus ?? TaxationType.EXCLUSIVE,
    products: sale.lines.map((line) =>
      mapSellItem(line, register, tracks.get(line) ?? [], generalDiscount.amount > 0),
    ),
    restForCustomer: customer ? 0 : change,
    payments,
    generalDiscountAmount: generalDiscount.amount,
    generalDiscountType: generalDiscount.type,
    userId: user.id,
    customerId: customer?.id ?? null,
    supplyDate: dateOfSupply,
    invoiceId: null,
    salesmanDetails: salesman,
    sellType: priceMode,
    registerId: register.id,
    shiftId: register.shiftId,
    version: 2,
    promotionGroups: priceMode === SellType.Retail ? sale.promotionGroups : [],
    transactionReferenceId: sale.saleId,
    timezoneOffset: String(new Date().getTimezoneOffset()),
  };
}

/**
 * Converts a cart line to the format of the back end. Leaves out the line's share of a discount on the whole cart,
 * because the back end calculates these shares itself.
 */
export function mapSellItem(
  line: CartLine,
  register: SellingPoint,
  tracks: readonly SoldTrack[],
  hasGeneralDiscount: boolean,
): LegacySaleProduct {
  const { variant, price, promotionId } = line;
  const promotionOfUnit = promotionId === '' ? 0 : Number(line.calculatedPromotionAmount);
  return {
    id: variant.Product?.id ?? variant.productId,
    sku: variant.sku,
    name: line.name,
    promotionId,
    priceAfterDiscount: PrecisionMath.subtract(
      promotionId === '' ? line.priceAfterDiscount : price,
      promotionOfUnit,
    ),
    discountPercentage: hasGeneralDiscount ? 0 : line.discountPercentage,
    quantity: line.quantity,
    price,
    initPrice: line.actualCost,
    promotion: line.promotionPayload,
    promotionQuantity: Number(line.promotionQuantity),
    promotionAmount: Number(line.promotionAmount),
    calculatedPromotionAmount: PrecisionMath.multiply(promotionOfUnit, Number(line.promotionQuantity)),
    extras: line.extras
      .filter(({ quantity }) => quantity > 0)
      .map(({ id, price: ofExtra, quantity }) => ({ id, price: ofExtra, quantity })),
    ...contentOf(line, register, tracks),
  };
}

/**
 * Returns the serial numbers, batches and gift card codes of the products in a cart line, and the parts of a composite
 * product. For a pack, such as a six-pack of water, the serial numbers and batches belong to the single bottles. So
 * they go into `childrens`, which describes the contents of the pack.
 */
function contentOf(
  line: CartLine,
  register: SellingPoint,
  sold: readonly SoldTrack[],
): Pick<LegacySaleProduct, 'serials' | 'batches' | 'ecards' | 'childrens'> {
  const { variant } = line;
  const codes = soldCodes(line).map(({ code }) => code);
  const tracks = sold.map(({ trackNo, quantity }) => ({ trackNo, quantity }));
  const [serials, batches] =
    variant.trackType === TrackType.SERIAL ? [tracks.map(({ trackNo }) => trackNo), []] : [[], tracks];

  if (variant.type === VariantType.Package && variant.trackType)
    return { childrens: [{ sku: line.sku, serials, batches }] };
  return {
    childrens:
      variant.Product?.type === ProductType.COMPOSITE
        ? mapCompositeStockRows(variant.Product.VariantToComposites ?? [], register.stockLocationId)
        : [],
    ...(codes.length > 0 && { ecards: codes }),
    ...(serials.length > 0 && { serials }),
    ...(batches.length > 0 && { batches }),
  };
}
