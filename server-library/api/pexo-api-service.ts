/*
 * Turns calls about products, merchants, registers and tenants into single HTTP requests and
 * returns the parsed responses. The methods choose the path, the query and the identifying
 * headers, while the base class adds the base URL and the API key, and by default retries GET and
 * PUT but not POST. Values that become part of a path go through `segment`. It throws at once for
 * an empty string, so such a call throws directly instead of returning a rejected promise.
 */
import { HeaderKey, TenantIdHeader } from './header-key';
import type { AllProductVariantRequest } from './paged-api-request';
import { segment, VelmoApi, type ApiHeaders, type ApiResponse } from './velmo-api';

/** The client for the core service, which stores products, merchants, tenants and partners. */
export class PexoApiService extends VelmoApi {
  readonly usernameHeaderKey = HeaderKey.Username;

  createProduct(userName: string, product: object): Promise<ApiResponse> {
    return this.post('/partner/products', product, undefined, this.createUsernameHeader(userName));
  }

  /**
   * The ID is read from `product` for the path, and the whole product, including the ID, is sent
   * as the body.
   */
  updateProduct(userName: string, product: { readonly id: number | string }): Promise<ApiResponse> {
    const path = `/partner/products/${segment(product.id)}`;
    return this.put(path, product, undefined, this.createUsernameHeader(userName));
  }

  getProductById(productId: number | string, userName: string): Promise<ApiResponse> {
    const path = `/partner/products/${segment(productId)}`;
    return this.get(path, undefined, this.createUsernameHeader(userName));
  }

  /**
   * Everything except `userName` becomes the query string, so a field added to the request type is
   * sent to the service as well.
   */
  getAllProductVariant({ userName, ...query }: AllProductVariantRequest): Promise<ApiResponse> {
    return this.get('/partner/products-v4', query, this.createUsernameHeader(userName));
  }

  getStockLocationsOfMerchant(userName: string): Promise<ApiResponse> {
    return this.get('/partner/stock-locations', undefined, this.createUsernameHeader(userName));
  }

  getRegisters(userName: string): Promise<ApiResponse> {
    return this.get('/partner/registers', undefined, this.createUsernameHeader(userName));
  }

  getMainMerchantBySchema(schemaName: string): Promise<ApiResponse> {
    return this.get(`/merchants/main/${segment(schemaName)}`);
  }

  getMainMerchantByEmail(email: string): Promise<ApiResponse> {
    return this.get(`/merchants/email/${segment(email)}`);
  }

  getAllLocationsOfMerchant(key: string): Promise<ApiResponse> {
    return this.get(`/admin/stock-location/${segment(key)}`);
  }

  /**
   * This is a POST request, so it isn't retried after a failure.
   */
  getPromotionItemValidationData(body: object, id: number | string): Promise<ApiResponse> {
    return this.post(`/category/promotion-items/${segment(id)}`, body);
  }

  getMerchantDataPermissions({
    email,
    schemaName,
    dataPermissionType,
  }: {
    readonly email: string;
    readonly schemaName: string;
    readonly dataPermissionType: string;
  }): Promise<ApiResponse> {
    // The e-mail address and the schema name travel as headers here, whereas `validateSale` puts
    // the same two values in the query string.
    const headers = { [HeaderKey.Email]: email, [HeaderKey.SchemaName]: schemaName };
    return this.get('/merchants/data-permissions', { dataPermissionType }, headers);
  }

  validateSale(
    registerId: number,
    email: string,
    schemaName: string,
    tenantId: number | string,
  ): Promise<ApiResponse> {
    return this.get('/pos/validate-sale', { email, schemaName, registerId, tenantId });
  }

  getPaymentMethods(tenantId: number | string): Promise<ApiResponse> {
    return this.get('/tenant/payment-methods', undefined, this.createTenantIdHeader(tenantId));
  }

  getSubscribedApps(tenantId: number | string): Promise<ApiResponse> {
    return this.get('/tenant/apps/subscriptions', undefined, this.createTenantIdHeader(tenantId));
  }

  getFiscalPeriods(tenantId: number | string): Promise<ApiResponse> {
    return this.get('/tenant/fiscal-periods', undefined, this.createTenantIdHeader(tenantId));
  }

  createUsernameHeader(userName: string): ApiHeaders {
    return { [this.usernameHeaderKey]: userName };
  }

  /**
   * Header values are strings, so a numeric ID such as 42 is sent as "42".
   */
  createTenantIdHeader(tenantId: number | string): ApiHeaders {
    return { [TenantIdHeader]: String(tenantId) };
  }
}
