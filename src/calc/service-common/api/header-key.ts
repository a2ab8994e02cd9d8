/** Headers by which the back-end services know who asks, and for whom. */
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

/** The tenant's id as the core service reads it. */
export const TenantIdHeader = 'tenant-id-header';
