import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowForwardOutline, receiptOutline } from 'ionicons/icons';
import { AmountComponent } from '../../components/numbers/amount-component';
import { InvoiceType, PermissionKey } from '../../core/app-constants';
import { PermissionService } from '../../core/permissions/permission-service';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { DateAgoPipe } from '../../notifications/date-ago-pipe';
import { AppDashboardService, type LatestSaleEntry } from '../app-dashboard-service';
import { branchName } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { DashboardCardComponent } from './dashboard-card-component';

const LIMIT = 100;
const sales: readonly string[] = [InvoiceType.ORDER_SALE, InvoiceType.POS_SALE];

/**
 * Lists the latest sales from the registers and the latest orders from online shops. If the user taps a sale, the app
 * opens the page for returning products from this sale.
 */
@Component({
  selector: 'app-latest-sales',
  templateUrl: './latest-sales-component.html',
  styleUrl: './latest-sales-component.css',
  imports: [AmountComponent, DashboardCardComponent, DateAgoPipe, IonIcon, TranslatePipe],
})
export class LatestSalesComponent {
  private readonly dashboard = inject(AppDashboardService);
  private readonly navigation = inject(NavController);
  private readonly storage = inject(StorageService);

  protected readonly icons = { card: receiptOutline, forward: arrowForwardOutline };
  protected readonly branchName = branchName;
  protected readonly mayReturn = inject(PermissionService).has(PermissionKey.RETURN);

  protected readonly events = loadFigures(signal(LIMIT), (limit) =>
    this.dashboard.getLatestInvoicesAndOrders(limit, 0),
  );

  opens({ type }: LatestSaleEntry): boolean {
    return this.mayReturn && sales.includes(type);
  }

  navigate({ id }: LatestSaleEntry): void {
    if (!this.storage.getItem(LocalKey.registerId)) {
      this.chooseRegister();
      return;
    }
    this.storage.setItem(LocalKey.returnProduct, JSON.stringify({ invoiceId: id }));
    void this.navigation.navigateForward('/return-product');
  }

  navigateToInvoices(): void {
    if (this.storage.getItem(LocalKey.registerId)) void this.navigation.navigateRoot('/invoice-list');
    else this.chooseRegister();
  }

  /**
   * Opens the list of invoices, but first lets the user choose a register. The list needs a register because the user
   * can enter refunds and payments there, and each of them has to belong to a register.
   */
  private chooseRegister(): void {
    void this.navigation.navigateRoot('/select-location-register', { queryParams: { navPage: 'Invoices' } });
  }
}
