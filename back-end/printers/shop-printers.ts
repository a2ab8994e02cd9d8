import { Hono } from 'hono';
import { html } from 'hono/html';
import { refuse } from '../http/request';
import { dotsToPng } from './dots-to-png';
import { type Print, readJob } from './read-job';

const modes = ['ready', 'refuse', 'hang'] as const;
/**
 * How a simulated printer behaves: `refuse` accepts no connection, and `hang` accepts the connection but never responds
 * to a print job.
 */
type PrinterMode = (typeof modes)[number];

interface Paper {
  readonly address: string;
  readonly at: string;
  readonly bytes: number;
  readonly prints: readonly Print[];
}

/** Simulates the shop's receipt printers, so that developers and tests can print without a real printer. */
export class ShopPrinters {
  readonly papers: Paper[] = [];
  private readonly modes = new Map<string, PrinterMode>();

  constructor() {
    this.reset();
  }

  reset(): void {
    this.papers.length = 0;
    this.modes.clear();
    for (const host of [50, 51, 52]) this.modes.set(`192.168.1.${host}`, 'ready');
  }

  /**
   * Returns how the simulated printer at this address behaves. If there is no printer at the address, the connection is
   * refused, as in a real network.
   */
  modeOf(address: string): PrinterMode {
    return this.modes.get(address) ?? 'refuse';
  }

  setMode(address: string, wanted: unknown): void {
    this.modes.set(address, modes.find((mode) => mode === wanted) ?? refuse(400, 'Unknown mode.'));
  }
}

/** Routes that receive print jobs in place of real network printers, and pages that show what was printed. */
export function printerRoutes(printers: ShopPrinters): Hono {
  const routes = new Hono();
  routes
    .post('/:address/connection', (c) =>
      printers.modeOf(c.req.param('address')) === 'refuse' ? c.body(null, 503) : c.body(null, 204),
    )
    .post('/:address/jobs', async (c) => {
      const address = c.req.param('address');
      const job = new Uint8Array(await c.req.arrayBuffer());
      const mode = printers.modeOf(address);
      if (mode === 'hang')
        await new Promise((resolve) => c.req.raw.signal.addEventListener('abort', resolve));
      if (mode !== 'ready') return c.body(null, 503);
      printers.papers.push({
        address,
        at: new Date().toISOString(),
        bytes: job.length,
        prints: readJob(job),
      });
      return c.body(null, 204);
    })
    .get('/:address/papers', (c) => {
      const papers = printers.papers.map((paper, number) => ({
        ...paper,
        prints: paper.prints.map(describe),
        picture: `/printers/papers/${number}.png`,
      }));
      return c.json(papers.filter(({ address }) => address === c.req.param('address')));
    })
    .get('/papers/:number{[0-9]+\\.png}', (c) => {
      const paper = printers.papers[Number.parseInt(c.req.param('number'))];
      const picture = paper?.prints.find(({ type }) => type === 'picture');
      if (picture?.type !== 'picture') return refuse(404, 'No such picture.');
      c.header('Content-Type', 'image/png');
      return c.body(dotsToPng(picture.width, picture.height, picture.dots));
    })
    .get('/', (c) =>
      c.html(
        html`<!doctype html>
          <html lang="en">
            <meta charset="utf-8" />
            <title>Printed in the shop</title>
            <h1>Printed in the shop</h1>
            ${printers.papers.map(
              ({ address, at, prints }, number) =>
                html`<h2>${address}, ${at}</h2>
                  ${prints.map((print) =>
                    print.type === 'picture'
                      ? html`<img src="/printers/papers/${number}.png" alt="" />`
                      : print.type === 'text' && html`<pre>${print.text}</pre>`,
                  )}`,
            )}
          </html>`,
      ),
    );
  return routes;
}

function describe(print: Print) {
  if (print.type !== 'picture') return print;
  const { type, width, height, dots } = print;
  return { type, width, height, bytes: dots.length };
}
