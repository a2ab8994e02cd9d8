/*
 * Draws a button for each filter and reports the tapped one to the parent. The component never
 * changes the list itself: a chip disappears only when the parent passes a new `chips` array
 * without it. The bottom margin depends on a button being present, so an empty list adds no gap.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { closeOutline } from 'ionicons/icons';

/**
 * The least that a chip must have. Callers can pass objects with more properties, and the type
 * parameter `Chip` keeps these properties in the type of the emitted value.
 */
interface FilterChip {
  /** The text on the chip. If the text is a translation key, the chip shows its translation. */
  readonly text: string;
}

/** Shows the filters that are set for a list. A tap on a filter removes it. */
@Component({
  selector: 'app-filter-chips',
  template: `
    @for (chip of chips(); track $index) {
      <button
        type="button"
        class="filter"
        [disabled]="disabled()"
        [attr.aria-label]="('Remove filters' | translate) + ': ' + (chip.text | translate)"
        (click)="removed.emit(chip)"
      >
        <bdi>{{ chip.text | translate }}</bdi>
        <ion-icon [icon]="removeIcon" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: var(--till-space-2);
    }
    :host(:has(button)) {
      margin-block-end: var(--till-space-3);
    }
    .filter {
      display: flex;
      align-items: center;
      gap: var(--till-space-1);
      max-inline-size: 100%;
      min-block-size: var(--till-touch);
      padding-inline: var(--till-space-4) var(--till-space-3);
      border: 1px solid var(--till-accent);
      border-radius: var(--till-touch);
      background: var(--till-accent-soft);
      color: var(--till-accent-strong);
      font: inherit;
      font-weight: 600;
      cursor: pointer;
    }
    bdi {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    ion-icon {
      flex: none;
      font-size: 1.25rem;
    }
  `,
  imports: [IonIcon, TranslatePipe],
})
export class FilterChipsComponent<Chip extends FilterChip> {
  protected readonly removeIcon = closeOutline;

  readonly chips = input.required<readonly Chip[]>();
  /**
   * Applies to all chips at once. A disabled button fires no click, so `removed` can't emit in the
   * meantime.
   */
  readonly disabled = input(false);
  /**
   * Emits the same object that was passed in `chips`, so the parent can tell apart two filters
   * with equal text.
   */
  readonly removed = output<Chip>();
}
