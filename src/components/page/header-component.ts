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
 * The toolbar at the top of a page. It has a menu button or a back button, the title, and the page's own buttons, which
 * are passed as `app-header-action` elements with the attribute `headerAction`.
 *
 * If `searchLabel` is set, the toolbar also has a search button, which replaces the title with a search field. Content
 * with the attribute `searchAction` is shown next to this field. Content with the attribute `banner` is shown below the
 * toolbar and doesn't scroll.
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

  /** The title, already translated. */
  readonly title = input('');
  readonly buttonType = input<'menu' | 'back'>();
  /** The page that the back button opens if the user didn't come from another page of the app. */
  readonly backTo = input<string>();

  /** The label of the search field, already translated. If this input isn't set, the page has no search. */
  readonly searchLabel = input<string>();
  readonly searchDisabled = input(false);
  readonly searching = model(false);
  readonly searchTerm = model('');
  /** Emits the text when the user presses Enter in the search field. */
  readonly searchSubmitted = output<string>();

  private readonly direction = toSignal(inject(TextDirection).current, { requireSync: true });
  readonly menuId = computed(() => sideMenuId(this.direction()));

  private readonly searchField = viewChild(SearchFieldComponent);
  private readonly changes = inject(ChangeDetectorRef);

  /**
   * Opens the search and focuses its field at once, while the user's tap is still being handled. Otherwise, some phones
   * wouldn't open their on-screen keyboard, and a code that is scanned right after the tap would miss the field.
   */
  openSearch(): void {
    this.showSearch()?.focus();
  }

  /**
   * Opens the search and writes the typed text into the search field. Call this when the user has typed while no field
   * had the focus. The search field then gets the focus, so that it also receives the next keystrokes.
   */
  receiveTyping(typed: string): void {
    this.showSearch()?.receiveTyping(typed);
  }

  /** Closes the search field and clears its text, so that the page no longer shows search results. */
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
