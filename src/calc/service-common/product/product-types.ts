export type { VariantType as ProductType } from './product-variant';
export type { TrackTypeConstant as TrackTypes } from '../../shared-types/product-enums';
