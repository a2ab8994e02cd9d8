import type { Promotion } from '../calc/pos-core/promotion/promotion-types';
import type { TrackType, VariantType } from '../core/app-constants';
import type { ProductType } from '../core/app-enums';
import type { PriceConfiguration, Tax } from '../core/settings/tax-service';

/*
 * A product variant has two formats: one in the device's database, and one in the responses of the back end. Some
 * fields have a different name in each format, such as `product` on the device and `Product` in the back end. Don't
 * rename any fields, even if they are misspelt, because the stored data and the responses contain the same names.
 *
 * Fields without `readonly` may change after a variant has been loaded, for example when its prices are calculated.
 */

/** The fields that a variant has both on the device and in the back end. */
interface VariantFields {
  readonly id: number;
  readonly productId: number;
  name: string;
  sku: string;
  readonly barCode?: string | null;
  type: VariantType;
  trackType?: TrackType | null;
  readonly isSellable: boolean;
  readonly isPurchasable?: boolean;
  readonly isTaxable?: boolean;
  readonly isPackgable?: boolean;
  /** Whether the variant is sold by weight. */
  readonly isWeightedScale?: boolean;
  /** Whether the app keeps track of the variant's stock. */
  readonly manageStockLevel: boolean;
  /** A JSON string with one `VariantAttribute` for each option, such as "Red" for the option "Colour". */
  readonly variantAttributes?: string | null;
  readonly mediaUrl?: string | null;
  readonly supplierCode?: string | null;
  readonly shippingWeight?: number | string | null;
  readonly shippingHeight?: number | string | null;
  readonly shippingLength?: number | string | null;
  readonly shippingWidth?: number | string | null;
  /** The promotion that currently applies to the variant. */
  promotion?: Promotion | null;
  readonly isSelected?: boolean;
  readonly createdAt?: string | Date;
  readonly updatedAt?: string | Date;
}

interface ProductFields {
  readonly id: number;
  readonly name: string;
  readonly type: ProductType;
  readonly description?: string | null;
  readonly categoryId?: number | null;
  readonly brandId?: number | null;
  readonly supplierId?: number | null;
  readonly productStatusId?: number | null;
  readonly batchTracked?: boolean;
}

/** The value that a variant has for one option, such as "Red" for the option "Colour". */
export interface VariantAttribute {
  readonly optionId: number;
  readonly option: string;
  readonly value: string;
}

/** A serial number or a batch of a variant at one location. */
export interface VariantTrack {
  readonly id?: number;
  readonly trackNo: string;
  /** The number of units in stock. For a serial number, this is 1, or 0 if the unit is sold. */
  quantity: number;
  readonly issueDate?: string | null;
  readonly expiryDate?: string | null;
}

export interface ProductFile {
  readonly link: string;
}

interface StockRowFields {
  readonly id: number;
  readonly productVariantId: number;
  readonly stockLocationId: number;
  /** The number of units in stock. It is negative if more units were sold than were in stock. */
  quantity: number;
  readonly initialQuantity?: number | null;
  retailPrice: number;
  wholeSalePrice: number;
  buyPrice?: number | null;
  cost: number;
  readonly initialCost?: number | null;
  readonly taxId?: number | null;
}

/* The following types describe variants as the device stores them. */

/** A row of the table `offlineProductVariants`. Its prices and costs don't include tax. */
export interface OfflineProductVariant extends StoredVariantFields {
  readonly product: OfflineProduct;
}

/** A variant that is nested in the data of another variant, such as a single bottle in the data of a six-pack. */
export interface RelatedOfflineVariant extends StoredVariantFields {
  readonly product: Partial<OfflineProduct>;
}

interface StoredVariantFields extends VariantFields {
  /** The stock, prices and tax at each stock location. */
  productVariantToStockLocations: readonly OfflineStockRow[];
  variantExtraLocations: readonly OfflineExtraLocation[];
  variantToPackages: readonly OfflinePackLink[];
  ecards?: readonly OfflineECard[];
}

export interface OfflineProduct extends ProductFields {
  readonly files?: readonly ProductFile[];
  readonly variantOptions?: readonly VariantOption[];
  readonly productVariants?: readonly unknown[];
  variantToComposites: readonly OfflineCompositePart[];
}

export interface OfflineStockRow extends StockRowFields {
  tax?: OfflineTax | null;
  readonly variantToTracks?: readonly VariantTrack[];
}

/** A tax as the device stores it. The rates are in percent. */
export interface OfflineTax {
  readonly id: number;
  readonly code?: string;
  readonly name: string;
  readonly rate: number;
  /** The ID of the compound tax, which is charged on the price including the other taxes. */
  readonly coumpoundTaxLineId?: number | null;
  readonly compoundTax?: { readonly id?: number; readonly name?: string; readonly rate: number } | null;
  readonly taxLines: readonly OfflineTaxLine[];
}

export interface OfflineTaxLine {
  readonly id?: number;
  readonly name?: string;
  readonly rate: number;
  readonly taxId?: number;
}

export interface OfflineExtraLocation {
  readonly id?: number;
  readonly extraId: number;
  readonly productVariantId: number;
  readonly stockLocationId: number;
  readonly price: number;
  readonly extra: OfflineExtra;
}

interface ExtraFields {
  readonly id: number;
  readonly name: string;
  /** How many units are taken out of stock when one extra is sold, such as 2 if the extra is two slices of cheese. */
  readonly rate?: number | null;
  readonly fileId?: number | null;
  readonly File?: ProductFile | null;
  readonly hasOtherProduct?: boolean;
  readonly hasSameLocationPrice?: boolean;
  /** The ID of the variant whose stock decreases when the extra is sold. Missing if no stock decreases. */
  readonly productVariantId?: number | null;
}

export interface OfflineExtra extends ExtraFields {
  /**
   * The variant whose stock decreases when the extra is sold. `undefined` until the app has loaded the complete data of
   * the extra.
   */
  productVariant?: RelatedOfflineVariant;
}

/**
 * The link between a pack and the unit inside it, such as a six-pack and a single bottle. The six-pack has only this
 * one link, but the bottle has a link for each kind of pack in which it is sold.
 */
interface PackLinkFields {
  readonly id?: number;
  readonly packageVariantId?: number;
  /** The ID of the variant that the pack contains, such as the single bottle in a six-pack. */
  readonly productVariantId: number;
  /** The number of units in one pack. */
  readonly rate: number;
}

export interface OfflinePackLink extends PackLinkFields {
  /**
   * The single product that the pack contains, such as the bottle in a six-pack. `undefined` until the app has loaded
   * the complete data of the pack.
   */
  productVariant?: RelatedOfflineVariant;
}

interface CompositePartFields {
  readonly id?: number;
  readonly productId?: number;
  readonly productVariantId: number;
  /** The number of units of this part in one composite product. */
  readonly rate: number;
}

export interface OfflineCompositePart extends CompositePartFields {
  /**
   * The variant that is contained in the composite product, such as the mug in a gift set. `undefined` until the app
   * has loaded the complete data of the composite product.
   */
  productVariant?: RelatedOfflineVariant;
}

/** A code of a digital gift card. Each code is sold only once. */
export interface OfflineECard {
  readonly id: number;
  readonly code: string;
  isSold: boolean;
  readonly productVariantId?: number;
}

/* Variants from the back end */

/**
 * A variant as the back end sends it. The merchant's settings decide whether the variant's prices include tax. The back
 * end may leave out empty lists.
 */
export interface ProductVariant extends ServedVariantFields {
  Product?: Product;
}

/** A variant that is nested in the data of another variant, such as a single bottle in the data of a six-pack. */
export interface RelatedVariant extends ServedVariantFields {
  Product?: Partial<Product>;
}

interface ServedVariantFields extends VariantFields {
  /**
   * Says whether the prices and costs of this variant include tax. The merchant's current setting may be different,
   * because the merchant may have changed it since the variant was loaded. If this field is missing, the current
   * setting applies.
   */
  pricedBy?: PriceConfiguration;
  ProductVariantToStockLocations: readonly StockRow[];
  /** The extras of the variant, with a separate entry for each location. */
  VariantExtraLocations?: readonly ExtraLocation[];
  /**
   * The extras that can be added to this variant, with one entry for each extra. The entry lists the locations that
   * offer the extra. `VariantExtraLocations` contains the same data, with one entry for each extra and location.
   */
  Extras?: readonly OfferedExtra[];
  VariantToPackages?: readonly PackLink[];
  Ecards?: readonly ECard[];
  readonly Files?: readonly ProductFile[];
  /**
   * The promotions that the back end sends together with the variant. Some of them may be for other locations, may have
   * ended, or may not have started yet.
   */
  readonly promotions?: readonly VariantPromotion[];
}

export interface Product extends ProductFields {
  readonly ProductStatus?: { readonly id: number } | null;
  readonly image?: string | null;
  readonly Files?: readonly ProductFile[];
  readonly VariantOptions?: readonly VariantOption[];
  VariantToComposites?: readonly CompositePart[];
}

/**
 * A product with its variants, as the sell pages need it. These pages show the price of the first variant. This is the
 * price of a single unit, because the back end lists packs last.
 */
export interface CatalogProduct extends Product {
  readonly ProductVariants: readonly ProductVariant[];
  readonly AppProductStatuses?: readonly unknown[];
}

/** An option that distinguishes the variants of a product, such as "Size" with the values "S", "M" and "L". */
export interface VariantOption {
  readonly id: number;
  readonly option: string;
  readonly productId?: number;
  /**
   * The values that the customer can choose for this option, such as "S", "M" and "L" for the option "Size". Either a
   * list, or a JSON string that contains the list.
   */
  readonly values: readonly string[] | string;
}

export interface StockRow extends StockRowFields {
  readonly StockLocation?: { readonly id: number; readonly name: string };
  Tax?: Tax | null;
  VariantToTracks?: readonly VariantTrack[];
}

export interface ExtraLocation {
  readonly id?: number;
  readonly extraId: number;
  readonly productVariantId: number;
  readonly stockLocationId: number;
  readonly price: number;
  Extra?: Extra;
}

export interface Extra extends ExtraFields {
  ProductVariant?: RelatedVariant;
}

export interface OfferedExtra extends Extra {
  readonly VariantExtraLocations: readonly Omit<ExtraLocation, 'extraId'>[];
}

export interface PackLink extends PackLinkFields {
  ProductVariant?: RelatedVariant;
}

export interface CompositePart extends CompositePartFields {
  ProductVariant?: RelatedVariant;
}

export interface ECard {
  readonly id: number;
  readonly code: string;
  readonly isSold: boolean;
}

export interface VariantPromotion extends Promotion {
  readonly isAllLocations?: boolean;
  readonly PromotionStockLocations?: readonly { readonly stockLocationId: number }[];
}
