import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

export type Direction = 'ltr' | 'rtl';

/** Holds the writing direction of the app's language. */
@Service()
export class TextDirection {
  readonly current = new BehaviorSubject<Direction>('ltr');
}
