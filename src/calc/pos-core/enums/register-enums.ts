/** Changes to the cash in the drawer that don't belong to a sale or a return, such as adding coins in the morning. */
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

/** The kinds of print template, spelled as in the back end. */
export const TemplateTypeConstant = {
  Sales: 'Sales/ Return',
  KitchenTicket: 'Kitchen ticket',
} as const;
export type TemplateTypeConstant = (typeof TemplateTypeConstant)[keyof typeof TemplateTypeConstant];
