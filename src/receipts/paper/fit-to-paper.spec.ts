/*
 * Lays out one line of text that can't wrap, in both text directions, and measures it after
 * fitting.
 */
import { expect, it } from 'vitest';
import { openPageFrame } from '../../platform/printers/page-frame';
import { fitToPaper } from './fit-to-paper';

const receipt = (direction: string, textSize: number) => `<!doctype html><html dir="${direction}">
  <body style="margin: 0 auto; max-inline-size: 303px; --text-size: ${textSize}px">
    <b style="font-size: var(--text-size); white-space: nowrap">Espresso machine 2,865.22</b></body></html>`;

it.each(['ltr', 'rtl'])(
  'shrinks the text of a receipt until it fits the width of the paper (text direction: %s)',
  async (direction) => {
    expect(await fitToPaper(receipt(direction, 13))).toBe(receipt(direction, 13));

    const page = await fitToPaper(receipt(direction, 40));
    const { frame, sheet } = await openPageFrame(page, { width: 303, height: 303 });
    // Measured while the frame is still attached, because a removed element has an all-zero
    // rectangle.
    const text = sheet.querySelector('b')?.getBoundingClientRect();
    frame.remove();
    // Right-to-left text overflows on the left, so both edges are checked.
    expect(text?.left).toBeGreaterThanOrEqual(0);
    expect(text?.right).toBeLessThanOrEqual(303);
    // The text shrinks by one pixel at a time, so the first size that fits still nearly fills the
    // 303 pixels.
    expect(text?.width).toBeGreaterThan(270);
  },
);
