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
   * This is `undefined` while the figures for newly chosen dates or branches are loading. During a refresh, the old
   * figures stay.
   */
  readonly value: WritableSignal<Answer | undefined>;
  /** Whether the last attempt to load the figures has failed. `value` may still contain older figures. */
  readonly hasFailed: Signal<boolean>;
  retry(): void;
}

/**
 * Loads figures whenever `request` changes or the dashboard is refreshed. Loads nothing while `request` is `undefined`.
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
