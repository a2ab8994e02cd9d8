import { inject, Service } from '@angular/core';
import { AppName, PermissionKey } from '../app-constants';
import type { SubscribedApp } from '../settings/app-service';
import { PermissionService } from './permission-service';

const DASHBOARD_PERMISSION: readonly PermissionKey[] = [
  PermissionKey.DASHBOARD_REVENUE,
  PermissionKey.DASHBOARD_GROSS_PROFIT,
  PermissionKey.DASHBOARD_TRANSACTION,
  PermissionKey.DASHBOARD_INVENTORY_VALUE,
  PermissionKey.DASHBOARD_AVERAGE_SALES,
  PermissionKey.DASHBOARD_TOTAL_SALES,
  PermissionKey.DASHBOARD_AVERAGE_ITEMS_PER_SALE,
  PermissionKey.DASHBOARD_TOP_5_PRODUCTS,
  PermissionKey.DASHBOARD_AMOUNT_COLLECTED,
];

const DASHBOARD_EXPENSE_CARDS: readonly PermissionKey[] = [
  PermissionKey.DASHBOARD_EXPENSE,
  PermissionKey.DASHBOARD_NET_INCOME,
];

const expenseApps: readonly string[] = [AppName.EXPENSE_MANAGEMENT, AppName.ACCOUNTING];

/**
 * Knows which pages the user may open. Each figure on the dashboard, such as the total sales, has its own permission.
 * Users who may see at least one figure can open the dashboard. The figures about expenses are only for merchants who
 * have subscribed to the expenses or accounting add-on.
 */
@Service()
export class PermissionHelperService {
  private readonly permissions = inject(PermissionService);

  getDashboardPermissions(expenseInstalled: boolean): readonly PermissionKey[] {
    return expenseInstalled ? [...DASHBOARD_PERMISSION, ...DASHBOARD_EXPENSE_CARDS] : DASHBOARD_PERMISSION;
  }

  checkDashboardPermission(expenseInstalled: boolean): boolean {
    return this.getDashboardPermissions(expenseInstalled).some((key) => this.permissions.has(key));
  }

  mayCloseRegister(): boolean {
    return this.permissions.has(PermissionKey.CLOSE_REGISTER);
  }

  /**
   * Whether the user may open the page with past sales. This needs the permission for returns, because cashiers process
   * returns on this page.
   */
  mayOpenInvoices(): boolean {
    return this.permissions.has(PermissionKey.RETURN);
  }

  /**
   * Only users who may sell need the settings page. Its settings are for printers, card terminals and offline sales.
   */
  mayOpenSettings(): boolean {
    return this.permissions.has(PermissionKey.SELL);
  }

  isExpenseAppInstalled(subscribedApps: readonly SubscribedApp[] | null | undefined): boolean {
    return subscribedApps?.some(({ name }) => expenseApps.includes(name.toLowerCase())) ?? false;
  }
}
