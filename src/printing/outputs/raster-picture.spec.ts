import { expect, it } from 'vitest';
import { BrowserPageRenderer } from '../../platform/printers/page-renderer';
import { rasterPicture } from './raster-picture';

/**
 * Draws the HTML content and converts it to the dots that a receipt printer prints. Returns a string for each row of
 * dots, in which "1" is a black dot and "0" is a white one.
 */
async function printed(content: string): Promise<string[]> {
  const page = `<body style="margin: 0"><div style="block-size: 40px; ${content}"></div>`;
  const { width, height, dots } = await rasterPicture(await new BrowserPageRenderer().render(page));
  const rowOf = (row: number) => dots.subarray((row * width) / 8, ((row + 1) * width) / 8);
  return Array.from({ length: height }, (_, row) =>
    [...rowOf(row)].map((byte) => byte.toString(2).padStart(8, '0')).join(''),
  );
}

it('prints thin lines in solid black, not as a pattern of dots like grey areas', async () => {
  // The border is a thin vertical line that covers about half of one column of dots and half of the next. So both
  // columns are grey in the picture, but the printer has to print them in black.
  const stroke = await printed('border-inline-start: 1px solid; margin-inline-start: 13px');
  expect([...new Set(stroke.slice(4, -8))]).toEqual([expect.stringMatching(/^0+110+$/)]);

  const grey = (await printed('background: #999')).slice(4, -8).join('');
  const share = grey.replaceAll('0', '').length / grey.length;
  expect(share).toBeGreaterThan(0.3);
  expect(share).toBeLessThan(0.5);
});
