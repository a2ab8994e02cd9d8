import { Component, inject, input, model } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { PaymentMethodType } from '../../core/app-constants';
import { CommonService } from '../../core/common-service';
import { StorageService } from '../../core/storage-service';
import { connectedTerminal } from '../../payment/terminal/connected-terminal';
import type { RegisterPaymentMethod } from '../../registers/register-types';

/** One of the register’s payment methods, for the whole amount. */
@Component({
  selector: 'app-method-choice',
  template: `
    <h3 id="method-choice">{{ 'Payment Method' | translate }}</h3>
    <ul role="radiogroup" aria-labelledby="method-choice">
      @for (method of methods(); track method.id) {
        <li role="presentation" [class.chosen]="method === chosen()">
          <label>
            <input
              type="radio"
              name="method-choice"
              [disabled]="disabled() || needsTerminal(method)"
              [checked]="method === chosen()"
              (change)="chosen.set(method)"
            />
            {{ method.name | translate }}
          </label>
          @if (needsTerminal(method)) {
            <ion-button fill="clear" (click)="configureTerminal()">{{ 'Configure' | translate }}</ion-button>
          }
        </li>
      }
    </ul>
  `,
  styles: `
    h3 {
      margin: var(--till-space-3) 0 var(--till-space-2);
      font-size: var(--till-text-lg);
      font-weight: 600;
    }
    ul {
      margin: 0;
      padding: 0;
      overflow: hidden;
      border: 1px solid var(--till-border);
      border-radius: var(--till-radius);
      list-style: none;
    }
    li {
      display: flex;
      align-items: center;
      min-block-size: 3.25rem;
    }
    li + li {
      border-block-start: 1px solid var(--till-border);
    }
    label {
      display: flex;
      flex: 1;
      align-items: center;
      gap: var(--till-space-3);
      padding: var(--till-space-3) var(--till-space-4);
      cursor: pointer;
    }
    input {
      flex: none;
      inline-size: 1.375rem;
      block-size: 1.375rem;
      margin: 0;
      accent-color: var(--till-accent);
    }
    .chosen {
      background: var(--till-accent-soft);
      color: var(--till-accent-strong);
      font-weight: 600;
    }
  `,
  imports: [IonButton, TranslatePipe],
})
export class MethodChoiceComponent {
  private readonly common = inject(CommonService);
  private readonly translate = inject(TranslateService);
  private readonly hasTerminal = connectedTerminal(inject(StorageService)) !== undefined;

  readonly methods = input.required<readonly RegisterPaymentMethod[]>();
  readonly chosen = model<RegisterPaymentMethod>();
  readonly disabled = input(false);

  needsTerminal({ type }: RegisterPaymentMethod): boolean {
    return type === PaymentMethodType.SOFTPOS && !this.hasTerminal;
  }

  configureTerminal(): void {
    void this.common.warningMessage(this.translate.instant('This is not available yet') as string);
  }
}
