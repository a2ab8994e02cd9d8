/*
 * Opens the real sale dialogs with made-up products, so that their layout can be tried with few,
 * many and long entries. Each button passes one entry of sizes to a method, which makes its names
 * with listOf(), builds variants and a product around them, and waits for the dialog. The answer
 * ends up as JSON in the output element. The ids and the stock location must agree within a
 * sample, because the records refer to each other by them.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { NoResultComponent } from '../../components/no-result-component';
import { TrackType, VariantType } from '../../core/app-constants';
import { ProductType } from '../../core/app-enums';
import { LocalKey } from '../../core/storage/storage-keys';
import { StorageService } from '../../core/storage/storage-service';
import { productVariant, stockRow } from '../../products/variant-data.testing';
import type { CatalogProduct, ProductVariant } from '../../products/variant-types';
import { SaleDialogs } from '../../sell-pages/sale-dialogs';

const longName =
  'Extra virgin olive oil, cold pressed, from hand-picked olives of the northern hills, 750 ml';

/**
 * Sample dialogs for choosing variants, extras, packs and serial numbers. Developers can open each dialog with one
 * entry, with thirty entries and with very long names.
 */
@Component({
  selector: 'app-chooser-parts',
  template: `
    @for (size of sizes; track size.label) {
      <ion-button id="variants-{{ size.label }}" (click)="chooseVariant(size)"
        >Variants, {{ size.label }}</ion-button
      >
      <ion-button id="extras-{{ size.label }}" (click)="chooseExtras(size)"
        >Extras, {{ size.label }}</ion-button
      >
      <ion-button id="packs-{{ size.label }}" (click)="choosePacks(size)">Packs, {{ size.label }}</ion-button>
      <ion-button id="serials-{{ size.label }}" (click)="chooseSerials(size)"
        >Serials, {{ size.label }}</ion-button
      >
    }
    <output>{{ chosen() }}</output>
    <app-no-result [name]="longName" (added)="create()" />
    <app-no-result kind="customer" name="Nora" />
  `,
  imports: [IonButton, NoResultComponent],
})
export class ChooserParts {
  private readonly dialogs = inject(SaleDialogs);
  /**
   * The location is read once, when the component is created, and stored as a number, as the
   * sample stock rows and extras need it.
   */
  private readonly location = Number(inject(StorageService).getItem(LocalKey.locationId));

  protected readonly longName = longName;
  /**
   * The label becomes part of the button ids and is the track key of the loop, so it must be
   * unique.
   */
  protected readonly sizes = [
    { label: 'one', count: 1, name: 'Olive oil' },
    { label: 'thirty', count: 30, name: 'Olive oil' },
    { label: 'long', count: 4, name: longName },
  ] as const;
  protected readonly chosen = signal('');

  /**
   * Both options get the same values, and every size is paired with every colour. The number of
   * variants is therefore the square of count: 1, 900 or 16.
   */
  protected async chooseVariant({ count, name }: Size): Promise<void> {
    const options = ['Size', 'Colour'];
    const values = listOf(count, name);
    // The ids count up from 100 without gaps or repeats. With a count of 30, row 2 and column 5
    // give 100 + 60 + 5 = 165, and the last id is 999.
    const variants = values.flatMap((size, row) =>
      values.map((colour, column) =>
        this.variant(100 + row * count + column, {
          variantAttributes: JSON.stringify([
            { option: 'Size', value: size },
            { option: 'Colour', value: colour },
          ]),
        }),
      ),
    );
    const VariantOptions = options.map((option, id) => ({ id, option, values }));
    this.show(await this.dialogs.chooseVariant({ ...product(name, variants), VariantOptions }));
  }

  /**
   * The prices rise in steps of 1.5 from 0, so the first extra is free and the thirtieth costs
   * 43.5. Each entry names variant 1, which must stay the id of the variant sold below.
   */
  protected async chooseExtras({ count, name }: Size): Promise<void> {
    const VariantExtraLocations = listOf(count, name).map((extra, index) => ({
      extraId: index + 1,
      productVariantId: 1,
      stockLocationId: this.location,
      price: index * 1.5,
      Extra: { id: index + 1, name: extra },
    }));
    const sold = this.variant(1, { VariantExtraLocations });
    this.show(await this.dialogs.chooseExtras(sold, product(name, [sold])));
  }

  /**
   * Variant 1 is the single unit, so the packs start at id 2. The links in the unit and the pack
   * variants both use index + 2 and must change together. The first pack has id 2 and rate 2, the
   * thirtieth id 31 and rate 31.
   */
  protected async choosePacks({ count, name }: Size): Promise<void> {
    const names = listOf(count, name);
    const unit = this.variant(1, {
      VariantToPackages: names.map((_, index) => ({
        packageVariantId: index + 2,
        productVariantId: 1,
        rate: index + 2,
      })),
    });
    const packs = names.map((pack, index) =>
      this.variant(index + 2, { name: pack, type: VariantType.Package }),
    );
    this.show(await this.dialogs.choosePacks(product(name, [unit, ...packs])));
  }

  /**
   * The serial numbers are the list names without their space, so "S 1" becomes "S1". This sample
   * passes its own stock row, which takes the place of the one from variant().
   */
  protected async chooseSerials({ count, name }: Size): Promise<void> {
    const VariantToTracks = listOf(count, 'S').map((text) => ({
      trackNo: text.replace(' ', ''),
      quantity: 1,
    }));
    const sold = this.variant(1, {
      name,
      trackType: TrackType.SERIAL,
      ProductVariantToStockLocations: [stockRow({ stockLocationId: this.location, VariantToTracks })],
    });
    this.show(await this.dialogs.chooseSerials(sold, product(name, [sold])));
  }

  protected async create(): Promise<void> {
    this.show(await this.dialogs.createProduct('Olive oil'));
  }

  /**
   * The fields are spread last, so a caller can replace the default stock row. That row holds 20
   * pieces at a price that depends on the id: variant 100 costs 125.
   */
  private variant(id: number, fields: Partial<ProductVariant>): ProductVariant {
    const rows = [stockRow({ stockLocationId: this.location, quantity: 20, retailPrice: id * 1.25 })];
    return productVariant(id, { ProductVariantToStockLocations: rows, ...fields });
  }

  /**
   * JSON.stringify() returns undefined for undefined, and the fallback then shows "nothing". A
   * null still appears as "null".
   */
  private show(chosen: unknown): void {
    this.chosen.set(JSON.stringify(chosen) || 'nothing');
  }
}

interface Size {
  readonly count: number;
  readonly name: string;
}

function product(name: string, ProductVariants: readonly ProductVariant[]): CatalogProduct {
  return { id: 4, name, type: ProductType.SIMPLE, ProductVariants };
}

/**
 * The numbering starts at 1, so listOf(2, "Olive oil") gives "Olive oil 1" and "Olive oil 2".
 */
function listOf(count: number, name: string): string[] {
  return Array.from({ length: count }, (_, index) => `${name} ${index + 1}`);
}
