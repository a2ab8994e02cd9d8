import { Component, computed, input, linkedSignal } from '@angular/core';

const defaultPicture = 'assets/images/default_product_icon.svg';

/**
 * A small square picture of a product. If there is no picture, or the picture can't be loaded, a default picture is
 * shown.
 */
@Component({
  selector: 'app-product-picture',
  template: `<img
    alt=""
    width="40"
    height="40"
    loading="lazy"
    decoding="async"
    [src]="shown()"
    (error)="failed.set(true)"
  />`,
  styles: `
    :host {
      flex: none;
      inline-size: 2.5rem;
      block-size: 2.5rem;
    }
    img {
      display: block;
      border-radius: var(--till-radius-sm);
      background: var(--till-ground);
      object-fit: contain;
    }
  `,
})
export class ProductPictureComponent {
  readonly address = input<string | null>();

  protected readonly failed = linkedSignal({ source: this.address, computation: () => false });
  protected readonly shown = computed(() => (!this.failed() && this.address()) || defaultPicture);
}
