/** The names of the HTTP headers that tell a back-end service which user and merchant a request belongs to. */
export const HeaderKey = {
  ApiKey: 'x-api-key',
  Authorization: 'Authorization',
  Username: 'vnd.dudavovad.username',
  Email: 'email',
  SchemaName: 'schemaName',
  ClientSchema: 'x-client-schema',
  TenantId: 'x-tenant-id',
} as const;
export type HeaderKey = (typeof HeaderKey)[keyof typeof HeaderKey];

/**
 * The header for the tenant's ID in requests to the core service. Requests to other services need `HeaderKey.TenantId`
 * instead.
 */
export const TenantIdHeader = 'tenant-id-header';
