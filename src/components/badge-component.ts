import { Component, input } from '@angular/core';
import type { Tone } from './tone';

/** A coloured label for a status, a count or a discount. The text of the label is passed as content. */
@Component({
  selector: 'app-badge',
  template: '<ng-content />',
  styleUrl: './badge-component.css',
  host: { dir: 'auto', '[class]': 'tone()' },
})
export class BadgeComponent {
  readonly tone = input<Tone>('neutral');
}
