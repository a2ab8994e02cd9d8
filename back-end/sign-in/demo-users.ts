/*
 * Supplies the accounts and the staff list of the demo data. One helper builds each account with
 * the same password, and a spread then adds the few fields that differ, such as a discount limit.
 * The accounts belong to three merchants, which are told apart by `schemaName`, and their
 * permissions range from the full list to none.
 */
import type { StaffMember, User } from '../state';

export const demoPassword = 'Demo-1234';

/**
 * These names have to match the strings that routes pass to `checkPermission` exactly, because it
 * compares whole strings.
 */
const openTheTill = 'pos.sales_screen.open';
const sell = 'pos.sales_screen.sell';
const acceptReturns = 'pos.sales_screen.return';
const sellOnCredit = 'pos.payment.post_payment';

/**
 * The two mapped lists only add a prefix. `net_income` is in both and so gives two separate
 * permissions: `dashboard.net_income` and `new_dashboard.net_income`.
 */
const everything = [
  openTheTill,
  sell,
  acceptReturns,
  sellOnCredit,
  'pos.sales_screen.product_delete',
  'pos.sales_screen.edit_price_/_discount',
  'pos.sales_screen.self_close_opened',
  'pos.sell_at_wholesale.read',
  'pos.product_details.product_details',
  'product.detail.create',
  ...[
    'revenue',
    'gross_profit',
    'transaction',
    'inventory_value',
    'average_sales',
    'total_sales',
    'average_items_per_sale',
    'top_5_products',
    'amount_collected',
    'expense',
    'net_income',
    'search',
  ].map((name) => `dashboard.${name}`),
  ...[
    'sales_target',
    'sales_transaction',
    'net_income',
    'sales_by_day',
    'sales_by_product',
    'sales_by_category',
    'sales_by_branch',
    'sales_by_salesman',
    'latest_orders_and_sales',
    'register_chart',
  ].map((name) => `new_dashboard.${name}`),
  'product_management.read',
  'setting.read',
  'error_list.read',
];
const cashier = [openTheTill, sell, acceptReturns, sellOnCredit];

/**
 * Each call creates new users with their own `flags`, so a changed flag doesn't carry over to the
 * next call's users. The `permissions` arrays are shared between users and calls.
 */
export function demoUsers(): User[] {
  return [
    user(1, 'manager@example.com', 'Sara', 'demo', 'older', everything),
    { ...user(2, 'manager.new@example.com', 'Omar', 'demo', 'newer', everything), maxDiscount: 25 },
    user(3, 'cashier@example.com', 'Huda', 'demo', 'older', cashier),
    { ...user(4, 'trainee@example.com', 'Ali', 'demo', 'older', [openTheTill, sell]), maxDiscount: 10 },
    user(5, 'noura@example.com', 'Noura', 'demo', 'older', cashier),
    user(6, 'noaccess@example.com', 'Khalid', 'demo', 'older', []),
    { ...user(7, 'disabled@example.com', 'Maha', 'demo', 'older', cashier), disabled: true },
    user(8, 'owner@north.example.com', 'Faisal', 'north', 'newer', everything),
    user(9, 'owner@south.example.com', 'Reem', 'south', 'older', everything),
  ];
}

/** The staff of the merchant `demo`. Each staff member has the same ID as their user account. */
export const demoStaff: readonly StaffMember[] = [
  { id: 1, name: 'Sara', status: 'Active' },
  { id: 2, name: 'Omar', status: 'Active' },
  { id: 3, name: 'Huda', status: 'Active' },
  { id: 4, name: 'Ali', status: 'Active' },
  { id: 5, name: 'Noura', status: 'Active' },
  { id: 6, name: 'Khalid', status: 'Inactive' },
];

/**
 * Creates a user. The back end has an older and a newer API for sales, returns, invoices and customers. `family` says
 * which of the two the app uses for this user.
 */
function user(
  id: number,
  email: string,
  name: string,
  schemaName: string,
  family: 'older' | 'newer',
  permissions: readonly string[],
): User {
  // Only the first flag depends on `family`.
  const flags = {
    'pos-reborn-mobile': family === 'newer',
    'promotion-revamp-enabled': true,
    'velmopay-onboarding': true,
  };
  // `disabled` and the missing `maxDiscount` are defaults. A caller that wants other values has to
  // write them after the spread, as for Maha.
  return { id, email, name, password: demoPassword, schemaName, disabled: false, permissions, flags };
}
