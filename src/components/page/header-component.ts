import {
  ChangeDetectorRef,
  Component,
  computed,
  inject,
  input,
  model,
  output,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonBackButton } from '@ionic/angular/ion-back-button';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonMenuButton } from '@ionic/angular/ion-menu-button';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { arrowBackOutline, searchOutline } from 'ionicons/icons';
import { TextDirection } from '../../core/text/text-direction';
import { SearchFieldComponent } from '../search-field-component';
import { EarlyMenuTap } from './early-menu-tap';
import { HeaderActionComponent } from './header-action-component';
import { sideMenuId } from './side-menu-id';

/**
 * A page's top toolbar: the way to the side menu or back, the title, and what the page puts at its end
 * (an `app-header-action`, marked `headerAction`). With a `searchLabel` it turns into a search field at a
 * tap, followed by what is marked `searchAction`. Whatever is marked `banner` lies below it and stays
 * while the page scrolls.
 */
@Component({
  selector: 'app-header',
  templateUrl: './header-component.html',
  styleUrl: './header-component.css',
  imports: [
    HeaderActionComponent,
    IonBackButton,
    IonButton,
    IonButtons,
    IonHeader,
    IonIcon,
    IonMenuButton,
    IonTitle,
    IonToolbar,
    SearchFieldComponent,
    TranslatePipe,
  ],
})
export class HeaderComponent {
  protected readonly icons = { back: arrowBackOutline, search: searchOutline };
  protected readonly earlyTap = inject(EarlyMenuTap);

  /** translated */
  readonly title = input('');
  readonly buttonType = input<'menu' | 'back'>();
  /** Where "back" leads when the app was started on this page. */
  readonly backTo = input<string>();

  /** What is searched, translated. Without it there is nothing to search. */
  readonly searchLabel = input<string>();
  readonly searchDisabled = input(false);
  readonly searching = model(false);
  readonly searchTerm = model('');
  /** by Enter */
  readonly searchSubmitted = output<string>();

  private readonly direction = toSignal(inject(TextDirection).current, { requireSync: true });
  readonly menuId = computed(() => sideMenuId(this.direction()));

  private readonly searchField = viewChild(SearchFieldComponent);
  private readonly changes = inject(ChangeDetectorRef);

  /**
   * The field is there and focused before the tap has ended: some phones open their keyboard for no other
   * focus, and a scanner's code may follow at once.
   */
  openSearch(): void {
    this.showSearch()?.focus();
  }

  /** What was typed while no field had the focus goes into the search, and so does what follows. */
  receiveTyping(typed: string): void {
    this.showSearch()?.receiveTyping(typed);
  }

  /** The page shows everything again. */
  leaveSearch(): void {
    this.searching.set(false);
    this.searchTerm.set('');
  }

  private showSearch(): SearchFieldComponent | undefined {
    this.searching.set(true);
    this.changes.detectChanges();
    return this.searchField();
  }
}
