/** What moves cash in or out of a register's drawer besides sales. */
export const CashActionConstant = {
  Add: 'Add',
  Withdraw: 'Withdraw',
} as const;
export type CashActionConstant = (typeof CashActionConstant)[keyof typeof CashActionConstant];

export const RegisterStatusConstant = {
  Opened: 'Opened',
  Closed: 'Closed',
  Inactive: 'Inactive',
} as const;
export type RegisterStatusConstant = (typeof RegisterStatusConstant)[keyof typeof RegisterStatusConstant];

export const DataPermissionTypeConstant = {
  Location: 'Location',
} as const;
export type DataPermissionTypeConstant =
  (typeof DataPermissionTypeConstant)[keyof typeof DataPermissionTypeConstant];

/** Kinds of print template, spelled as the back end stores them. */
export const TemplateTypeConstant = {
  Sales: 'Sales/ Return',
  KitchenTicket: 'Kitchen ticket',
} as const;
export type TemplateTypeConstant = (typeof TemplateTypeConstant)[keyof typeof TemplateTypeConstant];
