import {
  computed,
  effect,
  inject,
  linkedSignal,
  resource,
  type Signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import type { Observable } from 'rxjs';
import { answerOf } from '../core/http/answer-of';
import { withErrorLog } from '../core/with-error-log';
import { DashboardFilterService } from './dashboard-filter-service';

export interface Figures<Answer> {
  /**
   * The figures, or `undefined` until they are loaded. If the user chooses other branches or dates, this becomes
   * `undefined` again. If the dashboard is only refreshed, the old figures stay here until the new ones arrive.
   */
  readonly value: WritableSignal<Answer | undefined>;
  /** Whether the last attempt to load the figures has failed. `value` may still contain older figures. */
  readonly hasFailed: Signal<boolean>;
  retry(): void;
}

/**
 * Loads figures whenever `request` changes or the dashboard is refreshed. If `request` changes before the back end has
 * answered, the answer to the old request is ignored. Loads nothing while `request` is `undefined`.
 */
export function loadFigures<Question, Answer>(
  request: Signal<Question>,
  load: (question: NonNullable<Question>) => Observable<Answer>,
): Figures<Answer> {
  const answer = withErrorLog(
    resource({
      params: () => request() ?? undefined,
      loader: ({ params }) => answerOf(load(params)),
    }),
  );
  const { refreshedAt } = inject(DashboardFilterService);
  effect(() => {
    refreshedAt();
    untracked(() => answer.reload());
  });

  interface Heard {
    readonly question: Question;
    readonly answer: Answer | undefined;
  }
  const value = linkedSignal<Heard, Answer | undefined>({
    source: () => ({ question: request(), answer: answer.hasValue() ? answer.value() : undefined }),
    computation: (heard, before) => {
      if (heard.answer !== undefined) return heard.answer;
      return before && before.source.question === heard.question ? before.value : undefined;
    },
  });
  return { value, hasFailed: computed(() => answer.status() === 'error'), retry: () => answer.reload() };
}
