import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

export type Direction = 'ltr' | 'rtl';

/** Follows the language of the whole app. */
@Service()
export class TextDirection {
  readonly current = new BehaviorSubject<Direction>('ltr');
}
