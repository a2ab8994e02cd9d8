import { Component, computed, inject, input } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { CommonService } from '../../core/common-service';
import { sideMenuId } from '../side-menu/side-menu-id';

/** A page's top toolbar: its title and the way to the side menu or back. */
@Component({
  selector: 'app-header',
  template: `
    <ion-header>
      <ion-toolbar>
        <!-- These buttons read their names only once: another language gets its own. -->
        @for (id of [menuId()]; track id) {
          <ion-buttons slot="start">
            @switch (buttonType()) {
              @case ('menu') {
                <ion-menu-button [menu]="id" [autoHide]="false" [attr.aria-label]="'Menu' | translate" />
              }
              @case ('back') {
                <ion-back-button [attr.aria-label]="'Back' | translate" />
              }
            }
          </ion-buttons>
        }
        <ion-title>{{ title() }}</ion-title>
      </ion-toolbar>
    </ion-header>
  `,
  styles: `
    ion-menu-button,
    ion-back-button {
      --padding-start: 0;
      --padding-end: 0;
      inline-size: var(--till-touch);
      block-size: var(--till-touch);
    }
  `,
  imports: [IonBackButton, IonButtons, IonHeader, IonMenuButton, IonTitle, IonToolbar, TranslatePipe],
})
export class HeaderComponent {
  /** translated */
  readonly title = input('');
  readonly buttonType = input<'menu' | 'back'>();

  /**
   * With `requireSync`, the source must emit during subscription, otherwise `toSignal` throws. In
   * return, `direction()` has a value from the first render on.
   */
  private readonly direction = toSignal(inject(CommonService).setApplicationDirection, { requireSync: true });
  readonly menuId = computed(() => sideMenuId(this.direction()));
}
