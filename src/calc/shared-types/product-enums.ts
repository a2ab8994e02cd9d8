/** How the units of a variant are told apart in stock. */
export const TrackTypeConstant = {
  Batch: 'batch',
  Serial: 'serial',
} as const;
export type TrackTypeConstant = (typeof TrackTypeConstant)[keyof typeof TrackTypeConstant];

export const WeightedVariantUnitConstant = {
  Kg: 'kg',
  G: 'g',
  Lb: 'lb',
  /** The back end writes the ounce with a single letter. */
  Oz: 'o',
} as const;
export type WeightedVariantUnitConstant =
  (typeof WeightedVariantUnitConstant)[keyof typeof WeightedVariantUnitConstant];
