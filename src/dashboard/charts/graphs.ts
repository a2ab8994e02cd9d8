/** The charts in the order of their tabs, each with the permission that a user needs to see it. */
export const graphs = [
  { name: 'Days', permission: 'new_dashboard.sales_by_day' },
  { name: 'Products', permission: 'new_dashboard.sales_by_product' },
  { name: 'Categories', permission: 'new_dashboard.sales_by_category' },
  { name: 'Branches', permission: 'new_dashboard.sales_by_branch' },
  { name: 'Salesmen', permission: 'new_dashboard.sales_by_salesman' },
] as const;
export type Graph = (typeof graphs)[number]['name'];
