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
import { logged } from '../core/logged';
import { DashboardFilterService } from './dashboard-filter-service';

/** What a card of the dashboard shows. */
export interface Figures<Answer> {
  /** Nothing until there is an answer to the present question. */
  readonly value: WritableSignal<Answer | undefined>;
  /** The last attempt brought no answer; earlier figures stay. */
  readonly hasFailed: Signal<boolean>;
  retry(): void;
}

/**
 * Figures that are loaded when the question changes and whenever the dashboard is looked at anew. Only the
 * answer to the latest question counts. An undefined question isn't asked.
 */
export function figuresFor<Question, Answer>(
  question: Signal<Question>,
  ask: (question: NonNullable<Question>) => Observable<Answer>,
): Figures<Answer> {
  const answer = logged(
    resource({
      params: () => question() ?? undefined,
      loader: ({ params }) => answerOf(ask(params)),
    }),
  );
  const { askedAt } = inject(DashboardFilterService);
  effect(() => {
    askedAt();
    untracked(() => answer.reload());
  });

  interface Heard {
    readonly question: Question;
    readonly answer: Answer | undefined;
  }
  const value = linkedSignal<Heard, Answer | undefined>({
    source: () => ({ question: question(), answer: answer.hasValue() ? answer.value() : undefined }),
    computation: (heard, before) => {
      if (heard.answer !== undefined) return heard.answer;
      return before && before.source.question === heard.question ? before.value : undefined;
    },
  });
  return { value, hasFailed: computed(() => answer.status() === 'error'), retry: () => answer.reload() };
}
