import { Component, computed, input } from '@angular/core';

/**
 * Grey placeholders for rows, tiles or lines of text that are still loading. They take up as much space as the content,
 * so that the page doesn't move when the content appears.
 */
@Component({
  selector: 'app-skeleton',
  template: `
    @for (_ of places(); track $index) {
      <div class="place">
        @if (shape() !== 'lines') {
          <span class="picture"></span>
        }
        <span class="line"></span>
        <span class="line short"></span>
      </div>
    }
  `,
  styleUrl: './skeleton-component.css',
  host: { '[class]': 'shape()', 'aria-busy': 'true', 'aria-hidden': 'true' },
})
export class SkeletonComponent {
  readonly shape = input<'rows' | 'tiles' | 'lines'>('rows');
  readonly count = input(6);
  protected readonly places = computed(() => Array.from({ length: this.count() }));
}
