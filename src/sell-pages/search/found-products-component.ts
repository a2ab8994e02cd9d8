/*
 * Connects the `ProductSearch` instance it injects to a template that shows products as a list or
 * as tiles. Results, status and paging stay in that instance, so this component keeps no copy of
 * them. Adding a found product goes straight to `AddProductService`, while creating a new one runs
 * as a pending product named after the search text.
 */
import { booleanAttribute, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cloudOfflineOutline } from 'ionicons/icons';
import { NoResultComponent } from '../../components/no-result-component';
import { EndlessScrollComponent } from '../../components/page/endless-scroll-component';
import { isTablet } from '../../components/page/is-tablet';
import { SkeletonComponent } from '../../components/skeleton-component';
import { StateComponent } from '../../components/state-component';
import { VariantType } from '../../core/app-constants';
import { UsageEvents } from '../../core/session/usage-events';
import { CountedPipe } from '../../core/text/counted';
import type { ProductVariant } from '../../products/variant-types';
import { PendingProducts } from '../../sale/cart/adding/pending-products';
import { ProductItemComponent } from '../../sale/product-item/product-item-component';
import { AddProductService } from '../add-product-service';
import { SaleDialogs } from '../sale-dialogs';
import { ProductSearch } from './product-search';

/** Shows the search results on a sell page, as a list or as tiles. */
@Component({
  selector: 'app-found-products',
  templateUrl: './found-products-component.html',
  styles: `
    :host {
      display: block;
    }
    app-skeleton {
      padding-inline: var(--till-space-4);
    }
    :host(.tiles) {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: var(--till-space-2);
      padding: var(--till-space-2);
    }
    :host(.tiles) > :not(app-product-item) {
      grid-column: 1 / -1;
    }
    @media (min-width: 601px) {
      :host(.tiles) {
        grid-template-columns: repeat(4, minmax(0, 1fr));
      }
    }
  `,
  imports: [
    CountedPipe,
    EndlessScrollComponent,
    NoResultComponent,
    ProductItemComponent,
    SkeletonComponent,
    StateComponent,
    TranslatePipe,
  ],
  host: { '[class.tiles]': 'asTiles()' },
})
export class FoundProductsComponent {
  /**
   * The bare attribute `asTiles` counts as true. It puts the class `tiles` on the host, which
   * gives two columns, or four from a width of 601px.
   */
  readonly asTiles = input(false, { transform: booleanAttribute });

  protected readonly search = inject(ProductSearch);
  private readonly adding = inject(AddProductService);
  private readonly pendingProducts = inject(PendingProducts);
  private readonly dialogs = inject(SaleDialogs);
  private readonly usage = inject(UsageEvents);

  protected readonly isTablet = isTablet();
  protected readonly icons = { failed: cloudOfflineOutline };
  protected readonly variantTypes = VariantType;
  /**
   * An arrow function keeps `this`, so the template can hand it over as a value.
   */
  protected readonly loadMore = () => this.search.loadMore();

  /**
   * Logs `add_by_search`; products that `ProductSearch` adds by their code are logged as
   * `add_by_scan` there.
   */
  add(variant: ProductVariant): void {
    this.usage.addedBySearchOrScan(variant, 'add_by_search');
    void this.adding.add(variant);
  }

  /**
   * Reads the name once, before the dialog opens, so later typing doesn't change which name is
   * pending.
   */
  async create(): Promise<void> {
    const name = this.search.text().trim();
    await this.pendingProducts.start(name, async () => {
      const isAdded = await this.dialogs.createProduct(name);
      // Both `true` and `false` clear the search field. `undefined` keeps the text and counts as
      // not added.
      if (isAdded !== undefined) this.search.type('');
      return isAdded ?? false;
    });
  }
}
