/*
 * Builds the cart menu from permissions, settings and the state of the cart, and reports the
 * tapped row through the overlay. Three rows close the menu with a SellOption, and the opener acts
 * on that value after the menu is gone. The price mode is the exception: it is changed here,
 * directly on the cart, and the menu closes without a value. Which rows exist is decided once,
 * when the component is created, while the disabled states are read again as the template updates.
 */
import { afterRenderEffect, Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { documentTextOutline, personOutline, trashOutline } from 'ionicons/icons';
import { ChoiceRowComponent } from '../../components/choice-row-component';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { isTablet } from '../../components/page/is-tablet';
import { PermissionKey, PosSettingKey, SellType } from '../../core/app-constants';
import { LayoutType } from '../../core/app-enums';
import { PermissionService } from '../../core/permissions/permission-service';
import { isSettingOn } from '../../core/settings/is-setting-on';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { injectText } from '../../core/text/inject-text';
import { QuoteCartService } from '../../quotations/create/quote-cart-service';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { injectMayDelete } from '../../sale/cart/checks/inject-may-delete';
import { SaleCartService } from '../../sale/cart/sale-cart-service';
import { SharedState } from '../../state/shared-state';

/**
 * The items of the cart's menu that open a dialog. The menu only returns the chosen item, and `SaleDialogs` then opens
 * the dialog.
 */
export type SellOption = 'salesman' | 'quotation' | 'clearCart';

/** The menu with the options for the cart on a sell page. */
@Component({
  selector: 'app-popover',
  template: `
    @if (maySellAtWholesale) {
      <p>{{ 'Sell at' | translate }}:</p>
      <app-choice-row
        id="sell-at"
        [label]="'Sell at' | translate"
        [choices]="[
          { value: sellTypes.Wholesale, label: 'Wholesale' | translate },
          { value: sellTypes.Retail, label: 'Retail' | translate },
        ]"
        [chosen]="cart.priceMode()"
        (chosenChange)="onChangeSellAt($event)"
      />
    }
    @if (hasSalesmen) {
      <app-list-row
        id="salesman"
        [class.assigned]="salesman"
        [heading]="salesman?.name ?? ('Assign Salesman' | translate)"
        (chosen)="overlay.close('salesman')"
      >
        <ion-icon start [icon]="icons.salesman" aria-hidden="true" />
      </app-list-row>
    }
    @if (hasQuotations) {
      <app-list-row
        id="quote-cart"
        [class.refused]="quoting.isRefused()"
        [heading]="'Quote' | translate"
        [disabled]="!pendingProducts.hasProducts()"
        (chosen)="overlay.close('quotation')"
      >
        <ion-icon start [icon]="icons.quote" aria-hidden="true" />
      </app-list-row>
    }
    <app-list-row
      id="clear-cart"
      [heading]="'Clear Cart' | translate"
      [disabled]="!mayDelete() || cart.isEmpty()"
      (chosen)="overlay.close('clearCart')"
    >
      <ion-icon start [icon]="icons.clear" aria-hidden="true" />
    </app-list-row>
  `,
  styles: `
    p {
      margin: var(--till-space-2) var(--till-space-4) 0;
      color: var(--till-text-muted);
      font-size: var(--till-text-sm);
    }
    app-choice-row {
      padding-block-start: var(--till-space-1);
      border-block-end: 1px solid var(--till-border);
    }
    .assigned {
      color: var(--till-accent);
    }
    /* This button looks disabled, but a tap on it still shows why the cart can't become a quotation. */
    .refused {
      color: var(--till-disabled);
    }
    #clear-cart {
      border: 0;
      color: var(--till-danger);
    }
    ion-icon {
      flex: none;
      font-size: 1.375rem;
    }
  `,
  imports: [ChoiceRowComponent, IonIcon, ListRowComponent, TranslatePipe],
})
export class PopoverComponent {
  /**
   * Typed with SellOption, so a row can only close the menu with a value that SaleDialogs compares
   * against. It is public, unlike the other members used by the template.
   */
  readonly overlay = inject<OverlayRef<SellOption>>(OverlayRef);
  protected readonly cart = inject(SaleCartService);
  protected readonly pendingProducts = inject(PendingProducts);
  protected readonly quoting = inject(QuoteCartService);

  protected readonly icons = { clear: trashOutline, quote: documentTextOutline, salesman: personOutline };
  /**
   * Makes the enum available to the template, which can't see imports. The chosen value goes to
   * `setPriceMode` unchanged.
   */
  protected readonly sellTypes = SellType;

  /**
   * A plain boolean, read once. Without this permission, the whole price choice is left out rather
   * than disabled.
   */
  protected readonly maySellAtWholesale = inject(PermissionService).has(PermissionKey.SELL_AT_WHOLESALE);
  /**
   * Unlike the permission above, this is called in the template. "Clear Cart" is disabled if it
   * returns false or if the cart is empty, so for an empty cart the permission makes no
   * difference.
   */
  protected readonly mayDelete = injectMayDelete();
  private readonly storage = inject(StorageService);
  /**
   * A snapshot, not a signal: settings that change while the menu is open have no effect until it
   * is opened again. This field and `storage` must stay above the fields that read them, because
   * class fields are initialised from top to bottom.
   */
  private readonly posSettings = inject(Store).selectSnapshot(SharedState.getPosSettings);
  protected readonly hasSalesmen = isSettingOn(this.posSettings, PosSettingKey.SalesmanInvoice);
  /**
   * Whether the menu has an item for quotations. On a tablet, the sell page with tiles has its own button for
   * quotations beside the cart, so the menu doesn't need this item.
   */
  protected readonly hasQuotations =
    isSettingOn(this.posSettings, PosSettingKey.Quotation) &&
    !(isTablet() && this.storage.getItem(LocalKey.layoutType) === LayoutType.CUSTOMIZED);
  /**
   * Read once as well, which is enough because tapping the salesman row closes the menu. If a
   * salesman is assigned, the row shows the name in the accent colour; otherwise it shows "Assign
   * Salesman".
   */
  protected readonly salesman = this.cart.salesman();

  constructor() {
    const text = injectText();
    // Runs after rendering instead of in the constructor itself, so the name is set once the menu
    // has been drawn.
    afterRenderEffect(() => this.overlay.setAccessibleName(text('Cart options')));
  }

  protected onChangeSellAt(priceMode: SellType): void {
    // The menu doesn't wait for the cart to finish changing its price mode, so it closes at once.
    void this.cart.setPriceMode(priceMode);
    // Closes without a value, so `showOptions` gets `undefined`, matches none of its three options
    // and opens no further dialog.
    void this.overlay.close();
  }
}
