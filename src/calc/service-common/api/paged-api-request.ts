export interface PagedApiRequest {
  readonly limit: number;
  readonly offset: number;
}

export interface AllProductVariantRequest extends PagedApiRequest {
  readonly sortDirection: string;
  /** Who asks: a header, not part of the query. */
  readonly userName: string;
}
