/*
 * Holds the text direction, initially left-to-right, and gives new subscribers the current value
 * at once.
 */
import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

export type Direction = 'ltr' | 'rtl';

@Service()
export class TextDirection {
  readonly current = new BehaviorSubject<Direction>('ltr');
}
