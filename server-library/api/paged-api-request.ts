export interface PagedApiRequest {
  readonly limit: number;
  readonly offset: number;
}

export interface AllProductVariantRequest extends PagedApiRequest {
  readonly sortDirection: string;
  /** The user who makes the request. The name is sent as a header, not in the query string. */
  readonly userName: string;
}
