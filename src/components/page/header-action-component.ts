import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';

/**
 * A button at the end of a page's header. It can have a badge with a number, or a dot whose colour means success,
 * warning or danger.
 */
@Component({
  selector: 'app-header-action',
  template: `
    <button type="button" [attr.aria-label]="name()" [disabled]="disabled()">
      <ion-icon [icon]="icon()" [flipRtl]="flipRtl()" aria-hidden="true" />
      @if (badge()) {
        <span class="badge" [class]="tone()" aria-hidden="true">{{ sign() || count() }}</span>
      }
    </button>
  `,
  styleUrl: './header-action-component.css',
  imports: [IonIcon],
})
export class HeaderActionComponent {
  readonly icon = input.required<string>();
  /** What the button does, already translated. Screen readers read this text. */
  readonly label = input.required<string>();
  readonly badge = input<number | 'success' | 'warning' | 'danger'>();
  /** A character inside the dot, so that users who can't tell the colours apart understand the dot, too. */
  readonly sign = input('');
  readonly disabled = input(false);
  /** Whether to mirror the icon in Arabic. Set this for icons that point forwards or backwards. */
  readonly flipRtl = input(false);

  readonly count = computed(() => {
    const badge = this.badge();
    return typeof badge !== 'number' ? '' : badge > 99 ? '99+' : badge;
  });
  readonly tone = computed(() => (typeof this.badge() === 'number' ? 'danger' : `mark ${this.badge()}`));
  readonly name = computed(() => `${this.label()} ${this.count()}`.trim());
}
