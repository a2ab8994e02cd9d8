import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/** A button at the end of a page's header; its badge is a count, or a mark in the colour of its meaning. */
@Component({
  selector: 'app-header-action',
  template: `
    <button type="button" [attr.aria-label]="name()" [disabled]="disabled()">
      <ion-icon [icon]="icon()" [flipRtl]="flipRtl()" aria-hidden="true" />
      @if (badge()) {
        <span class="badge" [class]="tone()" aria-hidden="true">{{ count() }}</span>
      }
    </button>
  `,
  styleUrl: './header-action-component.css',
  imports: [IonIcon],
})
export class HeaderActionComponent {
  readonly icon = input.required<string>();
  /** translated; what it does */
  readonly label = input.required<string>();
  readonly badge = input<number | 'success' | 'warning' | 'danger'>();
  readonly disabled = input(false);
  /** for icons that point along the line */
  readonly flipRtl = input(false);

  readonly count = computed(() => {
    const badge = this.badge();
    return typeof badge !== 'number' ? '' : badge > 99 ? '99+' : badge;
  });
  readonly tone = computed(() => (typeof this.badge() === 'number' ? 'danger' : `mark ${this.badge()}`));
  readonly name = computed(() => `${this.label()} ${this.count()}`.trim());
}
