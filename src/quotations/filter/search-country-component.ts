import { Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { personOutline } from 'ionicons/icons';
import { ListRowComponent } from '../../components/list-row-component';
import { OverlayFrameComponent } from '../../components/overlays/overlay-frame-component';
import { OverlayRef } from '../../components/overlays/overlay-ref';
import { SearchFieldComponent } from '../../components/search-field-component';
import { StateComponent } from '../../components/state-component';

interface NamedEntry {
  readonly name: string;
}

/**
 * Lets the user search a list by name and select an entry. Despite its name, this component can show any list, such as
 * the merchant's users.
 */
@Component({
  selector: 'app-search-country',
  template: `
    <app-overlay-frame [heading]="heading()">
      <app-search-field [label]="searchLabel()" [(term)]="term" />
      @for (entry of found(); track $index) {
        <app-list-row [heading]="entry.name" (chosen)="overlay.close({ selectCountry: entry })" />
      } @empty {
        <app-state [icon]="icons.none" [text]="'No data found' | translate" />
      }
    </app-overlay-frame>
  `,
  imports: [ListRowComponent, OverlayFrameComponent, SearchFieldComponent, StateComponent, TranslatePipe],
})
export class SearchCountryComponent {
  readonly overlay = inject<OverlayRef<{ readonly selectCountry: NamedEntry }>>(OverlayRef);
  protected readonly icons = { none: personOutline };

  readonly countries = input<readonly NamedEntry[]>([]);
  /** The heading of the list and the label of the search field. Both texts must already be translated. */
  readonly heading = input.required<string>();
  readonly searchLabel = input.required<string>();

  protected readonly term = signal('');
  protected readonly found = computed(() => {
    const term = this.term().toLowerCase();
    return this.countries().filter(({ name }) => name.toLowerCase().includes(term));
  });
}
