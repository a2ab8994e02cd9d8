import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  type ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { addCircle, barcodeOutline, trashOutline } from 'ionicons/icons';
import { OfflineModeComponent } from '../../components/offline-mode/offline-mode-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { VariantType } from '../../core/app-constants';
import { answerOf, OPTIONAL_ANSWER_LIMIT_MS } from '../../core/http/answer-of';
import { CountedPipe } from '../../core/text/counted';
import { UnderWay } from '../../core/timing/under-way';
import type { SellingPoint } from '../../products/stock/stock-availability';
import { unitsPerPack } from '../../products/units-per-pack';
import type { VariantTrack } from '../../products/variant-types';
import type { ChosenItem } from '../cart/adding/sell-item';
import { serialsInCart, serialsOf, withSerials } from '../cart/adding/serial-numbers';
import type { CartLine } from '../cart/cart-line';
import { CartMessageService } from '../cart/cart-message-service';
import { SaleCartService } from '../cart/sale-cart-service';
import { DashboardService } from '../look-ups/dashboard-service';
import { chooseOne } from './choose-one';

/** The dialog in which the cashier types or scans the serial numbers of the sold units, one after the other. */
@Component({
  selector: 'app-serial-chooser',
  templateUrl: './serial-chooser-component.html',
  styleUrl: './serial-chooser-component.css',
  imports: [
    CountedPipe,
    IonButton,
    IonIcon,
    IonInput,
    IonSpinner,
    OfflineModeComponent,
    OverlayFrameComponent,
    TranslatePipe,
  ],
})
export class SerialChooserComponent implements OnInit {
  readonly overlay = inject<OverlayRef<ChosenItem>>(OverlayRef);
  private readonly cart = inject(SaleCartService);
  private readonly messages = inject(CartMessageService);
  private readonly products = inject(DashboardService);

  /**
   * The product whose serial numbers the cashier enters: a single unit, such as a phone, or a pack of several units.
   */
  readonly item = input.required<ChosenItem>();
  readonly register = input.required<SellingPoint>();
  /** The cart line whose serial numbers are being changed. Missing if a new line is being created. */
  readonly line = input<CartLine>();
  /**
   * Opens the dialog in which the cashier chooses extras for the item. If the cashier cancels the choice of extras, the
   * dialog for the serial numbers stays open and keeps everything that was entered.
   */
  readonly chooseExtras = input<(item: ChosenItem) => Promise<ChosenItem | undefined>>();
  /** Called with each entered text that isn't an available serial number, such as the barcode of the next product. */
  readonly refused = input<(text: string) => void>();

  protected readonly icons = { add: addCircle, barcode: barcodeOutline, remove: trashOutline };
  private readonly field = viewChild.required<IonInput>('field');
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly typed = signal('');
  private readonly inStock = linkedSignal(() => serialsOf(this.item().variant, this.register()));
  protected readonly serials = linkedSignal(() => {
    const line = this.line();
    return line ? serialsOf(line.variant, this.register()) : [];
  });
  private stockLoaded: Promise<void> = Promise.resolve();
  private readonly waiting = new UnderWay();
  /**
   * Whether the app is still checking an entered serial number against the latest stock. During this time, the button
   * "Done" is disabled, so that the dialog can't close without this serial number.
   */
  protected readonly isWaiting = this.waiting.isUnderWay;

  protected readonly name = computed(() => this.item().variant.name);
  protected readonly isPack = computed(() => this.item().variant.type === VariantType.Package);
  private readonly unitsPerPack = computed(() => unitsPerPack(this.item().variant));
  protected readonly packs = computed(() => Math.floor(this.serials().length / this.unitsPerPack()));
  protected readonly missing = computed(() => {
    const rate = this.unitsPerPack();
    return (rate - (this.serials().length % rate)) % rate;
  });

  constructor() {
    void this.overlay.shown.then(() => this.readyForNext());
  }

  ngOnInit(): void {
    this.stockLoaded = this.loadStock();
  }

  protected async add(): Promise<void> {
    const trackNo = this.typed();
    if (!trackNo) return;
    void this.readyForNext();
    // Before refusing a serial number, wait for the latest stock. Until then, the app may not know all serial numbers.
    if (!this.find(trackNo)) await this.waiting.track(this.stockLoaded);
    if (this.destroyRef.destroyed) return;
    const serial = this.find(trackNo);
    if (!serial) {
      this.refused()?.(trackNo);
      return this.messages.tellRefusal({ reason: 'serialNotAvailable' });
    }
    this.serials.update((serials) => [...serials, serial]);
    if (this.typed() === trackNo) this.typed.set('');
    afterNextRender(() => this.list().nativeElement.lastElementChild?.scrollIntoView({ block: 'nearest' }), {
      injector: this.injector,
    });
  }

  protected remove(removed: VariantTrack): void {
    this.serials.update((serials) => serials.filter((serial) => serial !== removed));
  }

  protected async finish(): Promise<void> {
    const item = {
      ...this.item(),
      variant: withSerials(this.item().variant, this.serials(), this.register()),
      quantity: this.serials().length / this.unitsPerPack(),
    };
    const chooseExtras = this.chooseExtras();
    const complete = chooseExtras ? await chooseExtras(item) : item;
    if (complete) await this.overlay.close(complete);
  }

  /** Finds a serial number that is in stock at this location and isn't in the cart or in this dialog yet. */
  private find(trackNo: string): VariantTrack | undefined {
    const otherLines = this.cart.lines().filter(({ cartToken }) => cartToken !== this.line()?.cartToken);
    const taken = serialsInCart(otherLines, this.item().variant.productId, this.register());
    if (taken.has(trackNo) || this.serials().some((serial) => serial.trackNo === trackNo)) return undefined;
    return this.inStock().find((serial) => serial.trackNo === trackNo && serial.quantity > 0);
  }

  /**
   * Loads the serial numbers that are in stock now. If the request fails, the serial numbers that came with the item
   * are used.
   */
  private async loadStock(): Promise<void> {
    const { id, productId } = this.item().variant;
    try {
      const product = await answerOf(this.products.getProductById(productId), OPTIONAL_ANSWER_LIMIT_MS);
      const variant = product.ProductVariants.find((candidate) => candidate.id === id);
      if (variant) this.inStock.set(serialsOf(chooseOne(variant, product).variant, this.register()));
    } catch (error) {
      console.warn(`The serial numbers of product ${productId} could not be updated.`, error);
    }
  }

  /** Focuses the field and selects its text, so that the next scan replaces a serial number that was refused. */
  private async readyForNext(): Promise<void> {
    const input = await this.field().getInputElement();
    input.focus({ preventScroll: true });
    input.select();
  }
}
