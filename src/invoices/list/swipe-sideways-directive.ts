import { Directive, inject, output } from '@angular/core';
import { TextDirection } from '../../core/text/text-direction';

const MIN_DISTANCE_PX = 60;

/**
 * Emits 1 (next) after a swipe to the left, and -1 (previous) after a swipe to the right. In Arabic, it's the other way
 * round.
 */
@Directive({
  selector: '[appSwipeSideways]',
  host: {
    '[style.touch-action]': "'pan-y'",
    '(pointerdown)': 'start = $event',
    '(pointerup)': 'end($event)',
    '(pointercancel)': 'start = undefined',
  },
})
export class SwipeSidewaysDirective {
  private readonly direction = inject(TextDirection).current;

  readonly appSwipeSideways = output<1 | -1>();
  protected start: PointerEvent | undefined;

  protected end({ clientX, clientY, pointerType }: PointerEvent): void {
    if (!this.start || pointerType !== 'touch') return;
    const [x, y] = [clientX - this.start.clientX, clientY - this.start.clientY];
    this.start = undefined;
    if (Math.abs(x) < MIN_DISTANCE_PX || Math.abs(x) < 2 * Math.abs(y)) return;
    this.appSwipeSideways.emit(x < 0 === (this.direction.value === 'ltr') ? 1 : -1);
  }
}
