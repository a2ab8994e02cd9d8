import type { Promotion } from '../calc/pos-core/promotion/promotion-types';
import type { TrackType, VariantType } from '../core/app-constants';
import type { ProductType } from '../core/app-enums';
import type { PriceConfiguration, Tax } from '../core/settings/tax-service';

/*
 * A product variant in its two shapes: as the device stores it (relations in camel case) and as the
 * back end's searches answer it (relations in Pascal case). Both travel as JSON, so every name is a
 * wire name, misspelt or not. Records are completed and priced in place: what isn't `readonly` may
 * be replaced after loading.
 */

/** What both shapes share. */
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
  /** sold by weight */
  readonly isWeightedScale?: boolean;
  /** false: stock isn't counted */
  readonly manageStockLevel: boolean;
  /** JSON text of a `VariantAttribute` list */
  readonly variantAttributes?: string | null;
  readonly mediaUrl?: string | null;
  readonly supplierCode?: string | null;
  readonly shippingWeight?: number | string | null;
  readonly shippingHeight?: number | string | null;
  readonly shippingLength?: number | string | null;
  readonly shippingWidth?: number | string | null;
  /** the promotion that is active now */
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

/** One option value of a variant, such as colour: red. */
export interface VariantAttribute {
  readonly optionId: number;
  readonly option: string;
  readonly value: string;
}

/** A serial number or a batch held at a location. */
export interface VariantTrack {
  readonly id?: number;
  readonly trackNo: string;
  /** of a serial number 1 in stock, 0 sold */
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
  /** may be negative */
  quantity: number;
  readonly initialQuantity?: number | null;
  retailPrice: number;
  wholeSalePrice: number;
  buyPrice?: number | null;
  cost: number;
  readonly initialCost?: number | null;
  readonly taxId?: number | null;
}

/* The stored shape. */

/** A row of the table `offlineProductVariants`. Prices and costs are without tax. */
export interface OfflineProductVariant extends StoredVariantFields {
  readonly product: OfflineProduct;
}

/** A variant inside another one: the product of an extra, a packed unit, a part of a composite. */
export interface RelatedOfflineVariant extends StoredVariantFields {
  readonly product: Partial<OfflineProduct>;
}

interface StoredVariantFields extends VariantFields {
  /** one for each stock location */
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

/** Rates are percent. */
export interface OfflineTax {
  readonly id: number;
  readonly code?: string;
  readonly name: string;
  readonly rate: number;
  /** which of the tax lines is charged on top of the others */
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
  /** units of its own product that one extra uses */
  readonly rate?: number | null;
  readonly fileId?: number | null;
  readonly File?: ProductFile | null;
  readonly hasOtherProduct?: boolean;
  readonly hasSameLocationPrice?: boolean;
  /** the variant that the extra takes from stock, if any */
  readonly productVariantId?: number | null;
}

export interface OfflineExtra extends ExtraFields {
  /** absent until the variant is loaded in full */
  productVariant?: RelatedOfflineVariant;
}

/** Stands on the unit, one for each of its packs, and on the pack itself. */
interface PackLinkFields {
  readonly id?: number;
  readonly packageVariantId?: number;
  /** the unit in the pack */
  readonly productVariantId: number;
  /** units in one pack */
  readonly rate: number;
}

export interface OfflinePackLink extends PackLinkFields {
  /** absent until the variant is loaded in full */
  productVariant?: RelatedOfflineVariant;
}

interface CompositePartFields {
  readonly id?: number;
  readonly productId?: number;
  readonly productVariantId: number;
  /** amount of the part in one composite */
  readonly rate: number;
}

export interface OfflineCompositePart extends CompositePartFields {
  /** absent until the variant is loaded in full */
  productVariant?: RelatedOfflineVariant;
}

/** A code that is sold once. */
export interface OfflineECard {
  readonly id: number;
  readonly code: string;
  isSold: boolean;
  readonly productVariantId?: number;
}

/* The back end's shape. */

/** Prices are as the merchant sells, with or without tax; a list may be left out where it is empty. */
export interface ProductVariant extends ServedVariantFields {
  Product?: Product;
}

/** A variant inside another one: the product of an extra, a packed unit, a part of a composite. */
export interface RelatedVariant extends ServedVariantFields {
  Product?: Partial<Product>;
}

interface ServedVariantFields extends VariantFields {
  /** Whether its prices and costs include tax. Where it is missing, they are as the shop sells now. */
  pricedBy?: PriceConfiguration;
  ProductVariantToStockLocations: readonly StockRow[];
  /** extras by location */
  VariantExtraLocations?: readonly ExtraLocation[];
  /** the same extras, each once with its locations */
  Extras?: readonly OfferedExtra[];
  VariantToPackages?: readonly PackLink[];
  Ecards?: readonly ECard[];
  readonly Files?: readonly ProductFile[];
  /** of the older promotions, running or not, at any location */
  readonly promotions?: readonly VariantPromotion[];
}

/** The product of a variant. */
export interface Product extends ProductFields {
  readonly ProductStatus?: { readonly id: number } | null;
  readonly image?: string | null;
  readonly Files?: readonly ProductFile[];
  readonly VariantOptions?: readonly VariantOption[];
  VariantToComposites?: readonly CompositePart[];
}

/** A product with its variants, units before their packs: what a sell screen opens. */
export interface CatalogProduct extends Product {
  readonly ProductVariants: readonly ProductVariant[];
  readonly AppProductStatuses?: readonly unknown[];
}

/** What a product's variants differ in, such as size: S, M, L. */
export interface VariantOption {
  readonly id: number;
  readonly option: string;
  readonly productId?: number;
  /** or their JSON text */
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
