import { Subscription } from 'rxjs';

type ScreenClass = abstract new (...args: never[]) => object;

/**
 * Ends a component's subscriptions when the component is destroyed. The component assigns each subscription to this
 * property:
 *
 *     declare subscriptionRefs: Subscription;
 *
 * @deprecated Not used in this app. Kept because other projects may still call it.
 */
export function SubscriptionRefs(screenClass: ScreenClass): void {
  const collected = new WeakMap<object, Subscription>();
  const screen = screenClass.prototype as { ngOnDestroy?: (...args: unknown[]) => void };
  const ownHook = screen.ngOnDestroy;

  // Components have to use `declare` for this property, because a normal field would hide the setter.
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
