import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, input, output } from '@angular/core';

/**
 * A row of a list: a heading, a quieter line below it, and what belongs at either end. Content marked
 * `start` or `end` goes there, buttons come last and keep their own tap, all else follows the texts.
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
    @if (still()) {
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
  /** Only to be read: a tap does nothing. */
  readonly still = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });

  readonly chosen = output();
}
