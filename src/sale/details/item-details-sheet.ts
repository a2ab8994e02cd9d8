/*
 * Wraps the product details in an overlay frame headed by the variant's name, and hands the
 * variant and the rules straight on to the details inside.
 */
import { Component, inject, input } from '@angular/core';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import type { ProductVariant } from '../../offline/catalogue/variant-types';
import type { CartRules } from '../cart/sale-cart';
import { ItemDetailsComponent } from './item-details-component';

/** A product's details by themselves. */
@Component({
  selector: 'app-item-details-sheet',
  template: `
    <app-overlay-frame [heading]="variant().name">
      <app-item-details [variant]="variant()" [rules]="rules()" />
    </app-overlay-frame>
  `,
  imports: [ItemDetailsComponent, OverlayFrameComponent],
})
export class ItemDetailsSheet {
  readonly overlay = inject(OverlayRef);
  readonly variant = input.required<ProductVariant>();
  /**
   * Takes the full cart rules, although the details inside only ask for the taxes and the
   * register.
   */
  readonly rules = input.required<CartRules>();
}
