/*
 * Checks what the picture service returns when a picture loads, when the network fails and when
 * the address is unacceptable. Local storage lasts for a whole test, while each call of
 * `pictures()` builds a new service with an empty memory, so the second lookup has only storage to
 * fall back on.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { expectInConsole } from '../../core/console.testing';
import { StoredPictures } from './stored-pictures';

const logo = 'https://shop.example/logo.svg';

beforeEach(() => localStorage.clear());
afterEach(() => vi.restoreAllMocks());

/** Creates a new instance of the service, as after a restart of the app. */
function pictures(): StoredPictures {
  TestBed.resetTestingModule();
  return TestBed.inject(StoredPictures);
}

it('after a restart without a network, uses the stored copy of a picture that was loaded before', async () => {
  expectInConsole('Error while fetching image');
  const file = new Blob(['<svg/>'], { type: 'image/svg+xml' });
  const network = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(file));
  const data = `data:image/svg+xml;base64,${btoa('<svg/>')}`;
  expect(await pictures().urlOf(logo)).toBe(data);

  network.mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await pictures().urlOf(logo)).toBe(data);
  // This address was never loaded, so no stored copy matches and the address itself comes back.
  expect(await pictures().urlOf('https://shop.example/other.svg')).toBe('https://shop.example/other.svg');
});

// None of these starts with `data:image/`, so each must be turned down by the web address check.
it.each(['javascript:alert(1)', 'data:text/html,<script>', '', undefined])(
  'doesn’t accept "%s" as the URL of a picture',
  async (address) => {
    expect(await pictures().urlOf(address)).toBeUndefined();
  },
);
