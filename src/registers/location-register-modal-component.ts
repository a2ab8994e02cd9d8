/*
 * Shows a modal in which the user picks a location or a register, and closes it with the choice. A
 * location is returned at once. A register is looked up first: if the lookup finds it, the modal
 * closes with the result, otherwise the register is added to `refused` and the modal stays open.
 * `looking` allows one lookup at a time.
 */
import { Component, inject, input, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { ModalController } from '@ionic/angular/modal-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';
import type { LayoutType } from '../core/app-enums';
import { CommonService } from '../core/common-service';
import type { MerchantRecord } from '../core/merchant-record';
import { parseJson } from '../core/parse-json';
import { SecureStorageService } from '../core/secure-storage-service';
import { SecureKey } from '../core/storage-keys';
import { leavingWatch } from './leaving-watch';
import { RegisterEntryService } from './register-entry-service';
import { RegisterRowComponent } from './register-row-component';
import type { LocationWithRegisters, Register } from './register-types';

/** What the modal lets the user choose. */
export const ScopeType = { LOCATION: 'location', REGISTER: 'register' } as const;
/**
 * The type has the same name as the constant, so one import covers both the values and the type.
 */
export type ScopeType = (typeof ScopeType)[keyof typeof ScopeType];

/** What the modal closes with; nothing when it was closed without a choice. */
export type LocationRegisterModalResult =
  | { readonly type: typeof ScopeType.LOCATION; readonly data: LocationWithRegisters }
  | { readonly type: typeof ScopeType.REGISTER; readonly data: Register; readonly layout: LayoutType };

/** Lists the stock locations, or the registers of one, to pick from. */
@Component({
  selector: 'app-location-register-modal',
  templateUrl: './location-register-modal-component.html',
  styleUrl: './location-register-modal-component.css',
  imports: [IonButton, IonIcon, RegisterRowComponent, TranslatePipe],
})
export class LocationRegisterModalComponent {
  private readonly modals = inject(ModalController);
  private readonly entry = inject(RegisterEntryService);
  private readonly common = inject(CommonService);
  private readonly secureStorage = inject(SecureStorageService);
  /**
   * Returns a function that is called when a lookup starts. The check it gives back tells later
   * whether the user has left in the meantime.
   */
  private readonly watchLeaving = leavingWatch();

  readonly type = input.required<ScopeType>();
  readonly locationList = input<readonly LocationWithRegisters[]>([]);
  /** the registers of the chosen location */
  readonly data = input<readonly Register[]>([]);

  protected readonly icons = { close: closeOutline };
  protected readonly scopes = ScopeType;

  /** The register that is being looked up. */
  readonly looking = signal<Register | undefined>(undefined);
  /** Registers that turned out to be opened by somebody else. */
  readonly refused = signal<readonly Register[]>([]);

  selectLocation(location: LocationWithRegisters): Promise<boolean> {
    return this.close({ type: ScopeType.LOCATION, data: location });
  }

  async selectRegister(listed: Register): Promise<void> {
    // Ignores further taps while a lookup is running, so two lookups can't both close the modal.
    if (this.looking()) return;
    // Must come before the first `await`, so that leaving during either wait is noticed.
    const isLeft = this.watchLeaving();
    this.looking.set(listed);
    try {
      // Without a stored user, the lookup runs with an undefined id.
      const user = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
      const found = await this.entry.lookUp(listed, user?.id);
      // Closing would hit whatever has been opened since.
      if (isLeft()) return;
      if (found) {
        // Passes on the register from the lookup and not the one from the list, together with its
        // layout.
        await this.close({ type: ScopeType.REGISTER, data: found.register, layout: found.layoutType });
      } else {
        this.refused.update((refused) => [...refused, listed]);
      }
    } catch {
      // After the user has left, a failure is dropped silently. The message isn't awaited, so
      // `looking` is reset without waiting for it.
      if (!isLeft()) void this.common.failureMessage();
    } finally {
      // Also runs after the early return and after an error. Otherwise the check at the start
      // would block every later choice.
      this.looking.set(undefined);
    }
  }

  removeErr(register: Register): void {
    // Compares the objects themselves, not their ids. This works with the same object that
    // `selectRegister` received from the list.
    this.refused.update((refused) => refused.filter((other) => other !== register));
  }

  dismiss(): Promise<boolean> {
    // Passes no data, which tells the caller that nothing was chosen.
    return this.modals.dismiss();
  }

  /**
   * Both kinds of choice close the modal here, so the compiler checks that `type` and `data`
   * belong together.
   */
  private close(result: LocationRegisterModalResult): Promise<boolean> {
    return this.modals.dismiss(result);
  }
}
