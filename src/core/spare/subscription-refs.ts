import { Subscription } from 'rxjs';

type ScreenClass = abstract new (...args: never[]) => object;

/**
 * A class decorator that ends a component's subscriptions when the component is destroyed. The component assigns each
 * of its subscriptions to `subscriptionRefs`. A new assignment doesn't replace the earlier subscriptions. Declare the
 * property as follows, because a normal field would hide the setter that the decorator adds:
 *
 *     declare subscriptionRefs: Subscription;
 *
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
export function SubscriptionRefs(screenClass: ScreenClass): void {
  const collected = new WeakMap<object, Subscription>();
  const screen = screenClass.prototype as { ngOnDestroy?: (...args: unknown[]) => void };
  const ownHook = screen.ngOnDestroy;

  Object.defineProperty(screen, 'subscriptionRefs', {
    set(this: object, subscription: Subscription) {
      const refs = collected.get(this) ?? new Subscription();
      collected.set(this, refs);
      refs.add(subscription);
    },
  });
  screen.ngOnDestroy = function (this: object, ...args) {
    collected.get(this)?.unsubscribe();
    collected.delete(this);
    ownHook?.apply(this, args);
  };
}
