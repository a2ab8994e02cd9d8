import type { AddressInfo } from 'node:net';
import { createAdaptorServer, type HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import { cors } from 'hono/cors';
import { HTTPException } from 'hono/http-exception';
import { layoutRoutes } from './catalogue/layout-routes';
import { productRoutes } from './catalogue/product-routes';
import { syncRoutes } from './catalogue/sync-routes';
import { documentStoreRoutes } from './cloud/document-store';
import { Announcements, eventRoutes } from './cloud/events';
import { featureFlagRoutes } from './cloud/feature-flags';
import { pushRoutes } from './cloud/push';
import { remoteConfigurationRoutes } from './cloud/remote-configuration';
import { userPoolRoutes } from './cloud/user-pool';
import { chatWebhookRoutes, webPlatformRoutes } from './cloud/web-platform';
import { customerRoutes, downloadRoutes } from './customers/customers';
import { dashboardRoutes } from './dashboard/dashboard-routes';
import { demoState } from './demo-merchant';
import { devSwitchRoutes } from './dev-switches';
import { appFileRoutes } from './http/app-files';
import { localRequestsOnly } from './http/local-requests-only';
import { networkConditions } from './http/network-conditions';
import { pictureRoutes } from './http/pictures';
import { RequestLog } from './http/request-log';
import { invoiceRoutes } from './invoices/invoice-routes';
import { printerRoutes, ShopPrinters } from './printers/shop-printers';
import { quotationRoutes } from './quotations/quotations';
import { registerRoutes } from './registers/registers';
import { returnRoutes } from './returns/return-routes';
import { salesRoutes } from './sales/sales-routes';
import type { Identified } from './sign-in/identified';
import { IdentityTokens } from './sign-in/identity-tokens';
import { settingsRoutes } from './sign-in/settings';
import { identify, signInRoutes } from './sign-in/sign-in';
import { defaultSwitches, type BackEnd } from './state';
import { terminalRoutes, terminalVendorRoutes } from './terminals/terminal-routes';

export interface RunningBackEnd {
  readonly port: number;
  readonly address: string;
  close(): Promise<void>;
}

export interface BackEndOptions {
  /** The port to listen on; 0 picks a free one. */
  readonly port: number;
  readonly appFolder: string;
  /**
   * The Brotli level for compressing the app's files, from 0 to 11. Higher levels give smaller files, but take longer:
   * level 11 needs about a second for each large file.
   */
  readonly brotliQuality?: number;
}

/** Starts a local server that serves the app, its API and simulated cloud services. */
export async function startBackEnd(options: BackEndOptions): Promise<RunningBackEnd> {
  const server = createAdaptorServer({ fetch: (request, env) => app.fetch(request, env) });
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(options.port, '127.0.0.1', resolve);
  });
  // The type assertion is safe: `address()` returns an object for a server that listens on a port. It would return a
  // string if the server listened on a pipe.
  const { port } = server.address() as AddressInfo;
  const address = `http://localhost:${port}`;
  // The demo data contains URLs of pictures, and these URLs include the port. So call `createApp` only when the port is
  // known.
  const app = createApp(address, options);

  return {
    port,
    address,
    close: () =>
      new Promise((resolve, reject) => {
        server.close((error) => (error ? reject(error) : resolve()));
        // `server.close` waits until all connections have ended. A page that is still open stays connected to receive
        // events, so end all connections here.
        if ('closeAllConnections' in server) server.closeAllConnections();
      }),
  };
}

/** Creates the server with all its routes. `startBackEnd` makes it listen on a port. */
export function createApp(
  address: string,
  { appFolder, brotliQuality }: BackEndOptions,
): Hono<{ Bindings: HttpBindings }> {
  const backEnd: BackEnd = {
    state: demoState(address),
    switches: defaultSwitches(),
    tokens: new IdentityTokens(),
    announcements: new Announcements(),
    log: new RequestLog(),
    printers: new ShopPrinters(),
  };

  const api = new Hono<Identified>()
    .use(identify(backEnd))
    .route('/', signInRoutes(backEnd))
    .route('/', settingsRoutes())
    .route('/', registerRoutes(backEnd))
    .route('/', layoutRoutes())
    .route('/', productRoutes())
    .route('/', syncRoutes(backEnd))
    .route('/', customerRoutes(backEnd))
    .route('/', salesRoutes(backEnd))
    .route('/', invoiceRoutes())
    .route('/', returnRoutes(backEnd))
    .route('/', terminalRoutes())
    .route('/', dashboardRoutes())
    .route('/', quotationRoutes());

  const cloud = new Hono()
    .route('/user-pool', userPoolRoutes(backEnd))
    .route('/remote-configuration', remoteConfigurationRoutes(backEnd))
    .route('/flags', featureFlagRoutes(backEnd))
    .route('/documents', documentStoreRoutes(backEnd))
    .route('/push', pushRoutes(backEnd))
    .route('/webhook', chatWebhookRoutes());

  // With `strict: false`, a URL may end with a slash: "/printers/" works like "/printers".
  const app = new Hono<{ Bindings: HttpBindings }>({ strict: false });
  app
    .use(localRequestsOnly())
    .use(
      cors({
        origin: (origin) => origin,
        allowMethods: ['GET', 'POST', 'PUT', 'DELETE'],
        exposeHeaders: ['Date', 'X-Content-Encoding', 'X-Content-Unzip-Type'],
        maxAge: 600,
      }),
    )
    .route(
      '/api/dev',
      devSwitchRoutes(backEnd, () => demoState(address)),
    )
    .route('/cloud/events', eventRoutes(backEnd.announcements))
    .use('/api/*', networkConditions(backEnd))
    .use('/cloud/*', networkConditions(backEnd))
    .use('/files/*', networkConditions(backEnd))
    .route('/api', api)
    .route('/cloud', cloud)
    .route('/files', downloadRoutes(backEnd))
    .route('/terminals', terminalVendorRoutes(backEnd))
    .route('/printers', printerRoutes(backEnd.printers))
    .route('/platform', webPlatformRoutes())
    .route('/pictures', pictureRoutes())
    .all('/api/*', (c) => c.json({ message: 'Unknown URL.' }, 404))
    .all('/cloud/*', (c) => c.json({ message: 'Unknown URL.' }, 404))
    .route('/', appFileRoutes(appFolder, brotliQuality));

  app.onError((error, c) => {
    if (error instanceof HTTPException) return c.json({ message: error.message }, error.status);
    console.error(`${c.req.method} ${c.req.path} failed:`, error);
    return c.json({ message: 'The local back end failed. Its log has the details.' }, 500);
  });
  return app;
}
