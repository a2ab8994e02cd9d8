import { expect, it, vi } from 'vitest';
import { IonicBackButton } from './back-button';

it('leaves the page alone while a dialog or a question lies above it', () => {
  const leavePage = vi.fn();
  const stop = new IonicBackButton().onPress(10, leavePage);
  const press = () => {
    const register = (_: number, goBack: () => void) => goBack();
    document.dispatchEvent(new CustomEvent('ionBackButton', { detail: { register } }));
  };
  const closeDialog = vi.fn();
  for (const name of ['ion-modal', 'ion-alert']) {
    const above = Object.assign(document.createElement(name), { dismiss: closeDialog });
    document.body.append(above);
    press();
    above.remove();
  }
  expect([leavePage, closeDialog].map(({ mock }) => mock.calls.length)).toEqual([0, 1]);
  press();
  expect(leavePage).toHaveBeenCalledOnce();
  stop();
});
