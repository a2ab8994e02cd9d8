import { expect, it } from 'vitest';
import { BrowserPagePainter } from '../../platform/printers/page-painter';
import { rasterPicture } from './raster-picture';

/** The dots of each row of a page, as text. */
async function printed(content: string): Promise<string[]> {
  const page = `<body style="margin: 0"><div style="block-size: 40px; ${content}"></div>`;
  const { width, height, dots } = await rasterPicture(await new BrowserPagePainter().paint(page));
  const rowOf = (row: number) => dots.subarray((row * width) / 8, ((row + 1) * width) / 8);
  return Array.from({ length: height }, (_, row) =>
    [...rowOf(row)].map((byte) => byte.toString(2).padStart(8, '0')).join(''),
  );
}

it('prints a thin stroke without frayed edges, and grey as a grid', async () => {
  // It lies between two columns of dots.
  const stroke = await printed('border-inline-start: 1px solid; margin-inline-start: 13px');
  expect([...new Set(stroke.slice(4, -8))]).toEqual([expect.stringMatching(/^0+110+$/)]);

  const grey = (await printed('background: #999')).slice(4, -8).join('');
  const share = grey.replaceAll('0', '').length / grey.length;
  expect(share).toBeGreaterThan(0.3);
  expect(share).toBeLessThan(0.5);
});
