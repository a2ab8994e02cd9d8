import { Component, computed, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { gridOutline } from 'ionicons/icons';
import { type Choice, ChoiceRowComponent } from '../../components/choice-row-component';
import { OverlayService } from '../../components/overlays/overlay-service';
import { injectText } from '../../core/text/inject-text';
import { fetchAhead } from '../../core/timing/fetch-ahead';
import { CategoryBrowser } from './category-browser';

const loadCategoryList = fetchAhead(() => import('./category-list-component'));

/**
 * A row with the categories, and a button that opens a list of all categories. If a subcategory is open, its name
 * follows the name of its parent category, as in "Drinks > Tea".
 */
@Component({
  selector: 'app-category-bar',
  template: `
    <button
      id="all-categories"
      type="button"
      [attr.aria-label]="'Choose category' | translate"
      (click)="openCategory()"
    >
      <ion-icon [icon]="icons.all" aria-hidden="true" />
    </button>
    <app-choice-row
      [label]="'Choose category' | translate"
      [choices]="choices()"
      [chosen]="browser.openCategories()[0]?.id"
      (chosenChange)="open($event)"
    />
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: center;
      border-block-end: 1px solid var(--till-border);
      background: var(--till-surface);
    }
    button {
      display: grid;
      flex: none;
      place-items: center;
      inline-size: var(--till-touch);
      block-size: var(--till-touch);
      margin-inline-start: var(--till-space-2);
      border: 0;
      border-radius: 50%;
      background: none;
      color: var(--till-accent);
      font-size: 1.5rem;
      cursor: pointer;
    }
    app-choice-row {
      flex: 1;
      min-inline-size: 0;
      padding-inline-start: var(--till-space-2);
    }
  `,
  imports: [ChoiceRowComponent, IonIcon, TranslatePipe],
})
export class CategoryBarComponent {
  protected readonly browser = inject(CategoryBrowser);
  private readonly overlays = inject(OverlayService);
  private readonly text = injectText();

  protected readonly icons = { all: gridOutline };

  protected readonly choices = computed(() => {
    const trail = this.browser.openCategories();
    return this.browser.categories().map((category): Choice<number> => {
      const names = category.id === trail[0]?.id ? trail.map(({ name }) => name) : [category.name];
      return { value: category.id, label: names.map((name) => this.nameOf(name)).join('\u00a0> ') };
    });
  });

  protected open(id: number): void {
    const category = this.browser.categories().find((candidate) => candidate.id === id);
    if (category) this.browser.open(category);
  }

  protected async openCategory(): Promise<void> {
    const { CategoryListComponent } = await loadCategoryList();
    const [categories, selected] = [this.browser.categories(), this.browser.openCategories()[0]];
    const chosen = await this.overlays.openSheet(CategoryListComponent, { inputs: { categories, selected } });
    if (chosen && chosen.id !== selected?.id) this.browser.open(chosen);
  }

  /**
   * Returns the name that the bar shows for a category. The app has translations for a few names, such as "All". All
   * other names stay as the merchant has entered them.
   */
  private nameOf(name: string): string {
    return name && this.text(name);
  }
}
