/*
 * Sends invoice and tax authority requests for one merchant schema, which is named in a header and
 * not in the URL.
 */
import { HeaderKey } from './header-key';
import { VelmoApi, type ApiResponse } from './velmo-api';

/** The client for the invoice service, which verifies invoices and connects merchants to the tax authority. */
export class PosApiService extends VelmoApi {
  verifyInvoice(schemaName: string, invoice: object): Promise<ApiResponse> {
    return this.post('/invoices/verify', invoice, undefined, { [HeaderKey.ClientSchema]: schemaName });
  }

  /**
   * The schema name is sent twice: in the header and, as part of `request`, in the body.
   */
  installZatca(request: { readonly schemaName: string }): Promise<ApiResponse> {
    return this.post('/zatca', request, undefined, { [HeaderKey.ClientSchema]: request.schemaName });
  }

  uninstallZatca({
    schemaName,
    tenantId,
  }: {
    readonly schemaName: string;
    readonly tenantId: number | string;
  }): Promise<ApiResponse> {
    // The request has no body, so both values go into headers.
    const headers = { [HeaderKey.ClientSchema]: schemaName, [HeaderKey.TenantId]: String(tenantId) };
    return this.delete('/zatca', undefined, headers);
  }
}
