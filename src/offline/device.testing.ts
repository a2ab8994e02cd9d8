import {
  type HttpInterceptorFn,
  HttpResponse,
  provideHttpClient,
  withInterceptors,
} from '@angular/common/http';
import { inject } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
import { provideStore } from '@ngxs/store';
import { defer, map, of, switchMap, tap } from 'rxjs';
import { expect, vi } from 'vitest';
import { commands } from 'vitest/browser';
import { identityToken, callDevSwitch } from '../../back-end/demo-client.testing';
import { FeatureFlagService } from '../core/flags/feature-flag-service';
import { AuthTokenInterceptor } from '../core/http/auth-token-interceptor';
import { GzipJsonInterceptor } from '../core/http/gzip-json-interceptor';
import { HostInterceptor } from '../core/http/host-interceptor';
import { UnauthorizedInterceptor } from '../core/http/unauthorized-interceptor';
import { SecureStorageService } from '../core/storage/secure-storage-service';
import { LocalKey, SecureKey } from '../core/storage/storage-keys';
import { EncryptedStore } from '../platform/device/secure-store';
import { providePlatform } from '../platform/platform';
import { LocalNetworkPrinters, NetworkPrinters } from '../platform/printers/network-printers';
import { PrintDialog } from '../platform/printers/print-dialog';
import { Simulator } from '../platform/simulator';
import { SharedState } from '../state/shared-state';
import { LocalDatabase } from './database/local-database';

declare module 'vitest/internal/browser' {
  interface BrowserCommands {
    openBackEnd(): Promise<string>;
    closeBackEnd(address: string): Promise<void>;
  }
}

/**
 * Replaces the browser's print dialog, which would stay open after the test. Records the printed pages instead, so that
 * tests can check them.
 */
class ClosedPrintScreen extends PrintDialog {
  private readonly simulator = inject(Simulator);

  open(page: string): Promise<void> {
    this.simulator.record('printScreen.open', page);
    return Promise.resolve();
  }
}

/** A simulated device for tests. It runs the app's real services and has its own local back end. */
export class TestDevice {
  /** The path and the query string of each request that the device has sent. */
  readonly requests: string[] = [];
  /** Called before a request is sent. If this throws an error, the request fails. */
  beforeRequest: (path: string) => Promise<void> | void = () => undefined;

  /**
   * Lets a test act at the moment when the back end has responded, but the app hasn't received the response yet. To
   * simulate a lost response, throw an error.
   */
  beforeAnswer: (path: string) => void = () => undefined;

  /**
   * Whether to remove the `Date` header from responses. A browser does this if the app and the back end have different
   * origins and the back end doesn't expose the header.
   */
  hidesDate = false;

  private readonly databases = new Set<LocalDatabase>();

  private constructor(readonly address: string) {}

  static async open(): Promise<TestDevice> {
    localStorage.clear();
    // The previous test file may have left a signed-in user in this store, because all test files share it.
    await new EncryptedStore().clear();
    const device = new TestDevice(await commands.openBackEnd());
    device.start();
    return device;
  }

  /** Simulates a crash of the app, and starts the app again with the data that is stored on the device. */
  restart(): void {
    TestBed.resetTestingModule();
    this.start();
  }

  /** Repeats a check until it succeeds. Use this to wait for changes that happen in the background. */
  async until(check: () => unknown): Promise<void> {
    await vi.waitFor(check, 30_000);
  }

  async close(): Promise<void> {
    // End the app with all its background work, so that it can't change any data during the next test.
    TestBed.resetTestingModule();
    localStorage.clear();
    await commands.closeBackEnd(this.address);
    await this.until(async () => {
      const { held = [] } = await navigator.locks.query();
      // Wait until the app's background work has released its locks. Ignore the locks of printouts, because a printout
      // keeps its lock for as long as it waits for a printer.
      expect(held.filter(({ name }) => !name?.includes('/paper/'))).toEqual([]);
    });
    const tables = [...this.databases].flatMap((database) => database.tables);
    await Promise.all(tables.map((table) => table.clear()));
  }

  /**
   * Changes the behaviour of the local back end. For example, the switch "status" with the body
   * `{ path: '/api/taxes', status: 503 }` makes all requests to "/api/taxes" fail with status 503.
   */
  callDevSwitch(devSwitch: string, body: object): Promise<void> {
    return callDevSwitch(this.address, devSwitch, body);
  }

  /**
   * Signs a user in. Like the app, this method first stores the user's identity token, and only later switches to the
   * merchant's database. So the tests also cover background work that runs between these two steps.
   */
  async signIn(email: string): Promise<LocalDatabase> {
    const token = await identityToken(this.address, email);
    await TestBed.inject(SecureStorageService).setItem(SecureKey.idToken, token);

    const merchant = await fetch(`${this.address}/api/merchants?email=${email}`, {
      headers: { Authorization: `Bearer ${token}` },
    });
    const { schemaName } = (await merchant.json()) as { schemaName: string };
    // Use a new database for each test, because unfinished work of the previous test may still write into the old one.
    localStorage.setItem(LocalKey.userSchema, JSON.stringify(`${schemaName} ${this.address}`));
    const database = await LocalDatabase.getDB();
    this.databases.add(database);
    return database;
  }

  private start(): void {
    const chain = [HostInterceptor, AuthTokenInterceptor, UnauthorizedInterceptor, GzipJsonInterceptor];
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideIonicAngular({}),
        provideTranslateService(),
        provideStore([SharedState]),
        providePlatform(),
        { provide: PrintDialog, useClass: ClosedPrintScreen },
        { provide: NetworkPrinters, useFactory: () => new LocalNetworkPrinters(this.address) },
        { provide: FeatureFlagService, useValue: { isEnabled: () => of(true) } },
        provideHttpClient(withInterceptors([...chain, this.toBackEnd])),
      ],
    });
  }

  private readonly toBackEnd: HttpInterceptorFn = (request, next) => {
    const sent = request.clone({ url: new URL(request.url, this.address).href });
    return defer(async () => {
      const { pathname, search } = new URL(sent.urlWithParams);
      this.requests.push(pathname + search);
      await this.beforeRequest(pathname);
    }).pipe(
      switchMap(() => next(sent)),
      tap((event) => event instanceof HttpResponse && this.beforeAnswer(new URL(sent.url).pathname)),
      map((event) =>
        this.hidesDate && event instanceof HttpResponse
          ? event.clone({ headers: event.headers.delete('Date') })
          : event,
      ),
    );
  };
}
