import { Directive, inject, output } from '@angular/core';
import { TextDirection } from '../../core/text/text-direction';

const MIN_DISTANCE_PX = 60;

/**
 * Emits 1 or -1 when a finger swipes sideways over the element. 1 means "next": a swipe to the left in English, and to
 * the right in Arabic. -1 means "previous".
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
