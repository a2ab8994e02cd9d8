import {
  afterNextRender,
  Component,
  computed,
  ElementRef,
  inject,
  Injector,
  input,
  linkedSignal,
  signal,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { Store } from '@ngxs/store';
import { addOutline, trashOutline } from 'ionicons/icons';
import { QuantityStepperComponent } from '../../components/numbers/quantity-stepper-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { OnlineOfflineService } from '../../core/connection/online-offline-service';
import { MessageService } from '../../core/messages/message-service';
import { injectText } from '../../core/text/inject-text';
import { SharedState } from '../../state/shared-state';
import { SetTemplateSettings } from '../../state/shared-state-actions';
import { hasTemplates, nameOf, type SavedPrinter } from '../saved/saved-printer';
import { SavedPrinters } from '../saved/saved-printers';
import { addRow, assignmentsOf, offeredTo, removeRow, rowsOf, type TemplateRow } from './template-rows';

/**
 * The dialog in which the user assigns print templates to a printer and sets the number of copies for each template.
 * The templates decide what the printer prints, for example sale receipts or kitchen tickets.
 */
@Component({
  selector: 'app-assign-template',
  templateUrl: './assign-template-component.html',
  styleUrl: './assign-template-component.css',
  imports: [
    IonButton,
    IonIcon,
    IonSelect,
    IonSelectOption,
    OverlayFrameComponent,
    QuantityStepperComponent,
    TranslatePipe,
  ],
})
export class AssignTemplateComponent {
  private readonly saved = inject(SavedPrinters);
  private readonly store = inject(Store);
  private readonly text = injectText();
  private readonly messages = inject(MessageService);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly overlay = inject(OverlayRef);

  protected readonly icons = { add: addOutline, delete: trashOutline };

  readonly printerData = input.required<SavedPrinter>();
  protected readonly name = computed(() => nameOf(this.printerData()));
  protected readonly title = computed(() => {
    const text = hasTemplates(this.printerData()) ? 'Edit “{{name}}” printer' : 'Assign “{{name}}” printer';
    // The characters U+2068 and U+2069 separate the printer's name from the text around it. Without these characters,
    // the quotation marks would be in the wrong place if the name is Arabic and the text English, or the other way
    // round.
    return this.text(text, { name: `\u2068${this.name()}\u2069` });
  });

  /**
   * The merchant's print templates. Until the back end has sent the current templates, the app uses the templates that
   * are stored on the device.
   */
  readonly templates = this.store.selectSignal(SharedState.getTemplateSettings);
  readonly rows = linkedSignal(() => rowsOf(this.printerData().templates));
  protected readonly choices = computed(() =>
    this.rows().map((row) => ({ ...row, offered: offeredTo(row, this.rows(), this.templates()) })),
  );
  readonly isShowAssignBtn = computed(() => this.rows().length < this.templates().length);
  /** Whether the user has tapped "Save". Rows without a template are then marked red. */
  readonly wasSaveTapped = signal(false);

  constructor() {
    if (inject(OnlineOfflineService).isOnline) this.store.dispatch(new SetTemplateSettings());
  }

  addTemplate(): void {
    this.wasSaveTapped.set(false);
    this.rows.update(addRow);
    const showLast = () =>
      this.element.querySelector('li:last-child')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' });
    afterNextRender(showLast, { injector: this.injector });
  }

  removeTemplate({ key }: TemplateRow): void {
    this.rows.update((rows) => removeRow(rows, key));
  }

  change({ key }: TemplateRow, changes: Partial<TemplateRow>): void {
    this.rows.update((rows) => rows.map((row) => (row.key === key ? { ...row, ...changes } : row)));
  }

  async saveTemplate(): Promise<void> {
    this.wasSaveTapped.set(true);
    const assignments = assignmentsOf(this.rows(), this.templates());
    if (!assignments) {
      // If the back end hasn't sent any templates, the user can't choose one. Show an error message in this case.
      if (this.templates().length === 0) await this.messages.failure();
      return;
    }
    this.saved.assignTemplates(this.printerData(), assignments);
    await this.overlay.close();
  }
}
