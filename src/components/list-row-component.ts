import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, input, output } from '@angular/core';

/**
 * A row of a list, with a heading and a note below it. A tap anywhere on the row emits `chosen`, unless the user taps a
 * button in the content. Buttons in the content are placed at the end of the row. Other elements are placed below the
 * note, unless they have the attribute `start` (before the heading) or `end` (at the end of the row).
 */
@Component({
  selector: 'app-list-row',
  template: `
    <ng-template #inside>
      <ng-content select="[start]" />
      <span class="texts">
        <span class="name" dir="auto">{{ heading() }}</span>
        @if (note()) {
          <span class="note">{{ note() }}</span>
        }
        <ng-content />
      </span>
      <ng-content select="[end]" />
    </ng-template>
    @if (isReadOnly()) {
      <div class="row"><ng-container [ngTemplateOutlet]="inside" /></div>
    } @else {
      <button type="button" class="row tap-area" [disabled]="disabled()" (click)="chosen.emit()">
        <ng-container [ngTemplateOutlet]="inside" />
      </button>
    }
    <span class="own-taps"><ng-content select="button, ion-button" /></span>
  `,
  styleUrls: ['./tap-area.css', './list-row-component.css'],
  imports: [NgTemplateOutlet],
})
export class ListRowComponent {
  readonly heading = input.required<string>();
  readonly note = input<string>();
  /** Whether the row only shows information. A tap on such a row does nothing. */
  readonly isReadOnly = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  readonly chosen = output();
}
