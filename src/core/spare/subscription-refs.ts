import { Subscription } from 'rxjs';

type ScreenClass = abstract new (...args: never[]) => object;

/**
 * A class decorator for components. When a component is destroyed, the decorator ends all subscriptions that the
 * component has assigned to `subscriptionRefs`. The class has to declare this property:
 *
 *     declare subscriptionRefs: Subscription;
 *
 * @deprecated Not used in this app. Kept because other projects may still call it.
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
