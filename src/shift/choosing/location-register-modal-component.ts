import { Component, computed, inject, input, type Signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { storefrontOutline } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { StateComponent } from '../../components/state-component';
import { RegisterStatus } from '../../core/app-enums';
import type { MerchantRecord } from '../../core/session/merchant-record';
import type { LocationWithRegisters, Register } from '../../registers/register-types';
import { RegisterEntryService } from '../register-entry-service';
import { RegisterChoice } from './register-choice';
import { RegisterRowComponent } from './register-row-component';

/** What the user chooses in the dialog: a stock location, or one of the registers at a location. */
export const ScopeType = { LOCATION: 'location', REGISTER: 'register' } as const;
export type ScopeType = (typeof ScopeType)[keyof typeof ScopeType];

/**
 * The location or register that the user has chosen. If the user closes the dialog without choosing, the result is
 * `undefined`.
 */
export type LocationRegisterModalResult =
  | { readonly type: typeof ScopeType.LOCATION; readonly data: LocationWithRegisters }
  | { readonly type: typeof ScopeType.REGISTER; readonly data: Register };

/** Lets the user choose either a stock location, or one of the registers at a location. */
@Component({
  selector: 'app-location-register-modal',
  templateUrl: './location-register-modal-component.html',
  styleUrl: './location-register-modal-component.css',
  imports: [ListRowComponent, OverlayFrameComponent, RegisterRowComponent, StateComponent, TranslatePipe],
})
export class LocationRegisterModalComponent {
  readonly overlay = inject<OverlayRef<LocationRegisterModalResult>>(OverlayRef);
  private readonly entry = inject(RegisterEntryService);

  readonly type = input.required<ScopeType>();
  /**
   * The locations with their registers, wrapped in a signal. The dialog receives its inputs only once, when it opens,
   * but the list in the signal can still be updated later.
   */
  readonly locations = input.required<Signal<readonly LocationWithRegisters[] | undefined>>();
  /** The ID of the location whose registers the dialog lists. Not needed if the dialog lists locations. */
  readonly locationId = input<number>();
  readonly user = input.required<Pick<MerchantRecord, 'id'>>();

  protected readonly icons = { none: storefrontOutline };
  protected readonly scopes = ScopeType;
  protected readonly opened = RegisterStatus.OPENED;
  protected readonly choice = new RegisterChoice();

  readonly registers = computed(
    () => this.locations()()?.find(({ id }) => id === this.locationId())?.registers ?? [],
  );

  selectLocation(location: LocationWithRegisters): Promise<void> {
    return this.overlay.close({ type: ScopeType.LOCATION, data: location });
  }

  selectRegister({ id }: Register): Promise<void> {
    return this.choice.choose(id, async () => {
      const data = await this.entry.lookUp(id, this.user().id);
      await this.overlay.close({ type: ScopeType.REGISTER, data });
    });
  }
}
