/*
 * Parses the output of `html` with a real DOM, so that a value full of quotes and angle brackets
 * must come back unchanged as text and as an attribute.
 */
import { expect, it } from 'vitest';
import { html } from './markup';

it('`html` escapes the values in a template, and leaves out `false` and `undefined`', () => {
  const name = `<img src=x onerror="alert('!')"> & co`;
  const rows = ['<b>', html`<i>${name}</i>`];
  const page = document.createElement('div');
  page.innerHTML = html`<p title="${name}">${rows}${false}${undefined}${0}</p>`.text;

  expect(page.textContent).toBe(`<b>${name}0`);
  expect(page.querySelector('p')?.title).toBe(name);
  expect([...page.querySelectorAll('*')].map(({ tagName }) => tagName)).toEqual(['P', 'I']);
});
