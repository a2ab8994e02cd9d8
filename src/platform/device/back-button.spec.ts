/*
 * Simulates presses of the Back button by dispatching Ionic's event with a `register` function
 * that runs the offered handler at once.
 */
import { expect, it, vi } from 'vitest';
import { IonicBackButton } from './back-button';

const PRIORITY = 31;

it('the device’s Back button does not leave the page while a dialog or an alert is open', () => {
  const leavePage = vi.fn();
  const stop = new IonicBackButton().onPress(PRIORITY, leavePage);
  const press = () => {
    const register = (priority: number, goBack: () => void) => {
      if (priority === PRIORITY) goBack();
    };
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  };
  const closeDialog = vi.fn();
  for (const name of ['ion-modal', 'ion-alert']) {
    const above = Object.assign(document.createElement(name), { dismiss: closeDialog });
    document.body.append(above);
    press();
    above.remove();
  }
  // Both elements share `closeDialog`, so one call in two presses means that the modal was
  // dismissed and the alert was left open.
  expect([leavePage, closeDialog].map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
  press();
  expect(leavePage).toHaveBeenCalledOnce();
  stop();
});
