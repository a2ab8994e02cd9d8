/** Whether the units of a variant are tracked in batches or by serial number. */
export const TrackTypeConstant = {
  Batch: 'batch',
  Serial: 'serial',
} as const;
export type TrackTypeConstant = (typeof TrackTypeConstant)[keyof typeof TrackTypeConstant];

export const WeightedVariantUnitConstant = {
  Kg: 'kg',
  G: 'g',
  Lb: 'lb',
  /** The back end abbreviates "ounce" to "o". */
  Oz: 'o',
} as const;
export type WeightedVariantUnitConstant =
  (typeof WeightedVariantUnitConstant)[keyof typeof WeightedVariantUnitConstant];
