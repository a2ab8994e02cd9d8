/*
 * Splits `time` into hour, minute and half of the day, which the user can then change separately
 * until a new `time` resets them. Pointer and arrow keys both end in `turnTo`, which moves the
 * hand selected by `hand`. `confirm` joins the parts again and closes the overlay with the result.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { padTwoDigits } from '../../core/money/money-helpers';
import { OverlayFrameComponent } from '../overlays/overlay-frame-component';
import { OverlayRef } from '../overlays/overlay-ref';

/** The clock hand that the user is setting. The hour hand has the positions 0 to 11, and the minute hand 0 to 59. */
type Hand = 'hour' | 'minute';

const positions: Readonly<Record<Hand, number>> = { hour: 12, minute: 60 };

/** Lets the user choose a time on the face of a 12-hour clock. The result is a string such as "5:30 PM". */
@Component({
  selector: 'app-clock-time-picker',
  templateUrl: './clock-time-picker-component.html',
  styleUrl: './clock-time-picker-component.css',
  imports: [IonButton, OverlayFrameComponent, TranslatePipe],
})
export class ClockTimePickerComponent {
  readonly overlay = inject<OverlayRef<string>>(OverlayRef);

  /** The time that the clock shows when it opens, such as "5:30 PM". */
  readonly time = input.required<string>();
  private readonly parts = computed(() => this.time().split(/[: ]/));

  /**
   * The hour is kept as 0 to 11, so 12 becomes 0 here and `hourText` turns it back into 12.
   */
  readonly hour = linkedSignal(() => Number(this.parts()[0]) % 12);
  readonly minute = linkedSignal(() => Number(this.parts()[1]));
  readonly half = linkedSignal(() => (this.parts()[2] === 'PM' ? 'PM' : 'AM'));

  readonly hand = signal<Hand>('hour');
  readonly value = computed(() => (this.hand() === 'hour' ? this.hour() : this.minute()));
  readonly angle = computed(() => (this.value() / positions[this.hand()]) * 360);
  readonly hourText = computed(() => String(this.hour() || 12));
  readonly minuteText = computed(() => padTwoDigits(this.minute()));
  readonly marks = computed(() =>
    Array.from({ length: 12 }, (_, index) => ({
      angle: index * 30,
      text: this.hand() === 'hour' ? String(index || 12) : padTwoDigits(index * 5),
    })),
  );

  dragTo(event: PointerEvent, face: HTMLElement): void {
    // Moves count only after a press on the face has captured the pointer, so mere hovering
    // doesn't turn the hand.
    if (event.type === 'pointermove' && !face.hasPointerCapture(event.pointerId)) return;
    if (event.type === 'pointerdown') face.setPointerCapture(event.pointerId);
    const { left, top, width, height } = face.getBoundingClientRect();
    const [x, y] = [event.clientX - left - width / 2, event.clientY - top - height / 2];
    // Passing `x` before `-y` measures clockwise from the top. Three o'clock gives 0.25 turns,
    // which is hour 3 or minute 15. The left half is negative: nine o'clock gives -0.25, so hour
    // -3, which `turnTo` wraps to 9.
    const turns = Math.atan2(x, -y) / (2 * Math.PI);
    this.turnTo(Math.round(turns * positions[this.hand()]));
  }

  onKey(event: KeyboardEvent): void {
    const step = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 }[event.key];
    if (step === undefined) return;
    event.preventDefault();
    this.turnTo(this.value() + step);
  }

  confirm(): Promise<void> {
    return this.overlay.close(`${this.hourText()}:${this.minuteText()} ${this.half()}`);
  }

  private turnTo(position: number): void {
    const count = positions[this.hand()];
    const target = this.hand() === 'hour' ? this.hour : this.minute;
    // Adding `count` first keeps the remainder from being negative: hour -1 becomes 11. Minute 60
    // becomes 0 without changing the hour.
    target.set((position + count) % count);
  }
}
