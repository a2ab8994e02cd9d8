import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium, type Page } from '@playwright/test';
import { ensureChromium } from '../tools/find-chromium';

/**
 * Simulates a device whose browser can crash. A crash loses all changes that the browser hasn't written to the disk
 * yet. In the local storage, a crash can lose all changes from the last minute.
 */
export class CrashableDevice {
  private process: ChildProcess | undefined;
  private browser: Browser | undefined;

  private constructor(private readonly profile: string) {}

  static async create(): Promise<CrashableDevice> {
    return new CrashableDevice(await mkdtemp(join(tmpdir(), 'till-')));
  }

  async start(address: string): Promise<Page> {
    const options = [
      '--headless',
      '--no-sandbox',
      '--remote-debugging-port=0',
      '--force-prefers-reduced-motion',
    ];
    this.process = spawn(ensureChromium(), [...options, `--user-data-dir=${this.profile}`, 'about:blank'], {
      // Start the browser in its own process group, so that its child processes can be killed together with it.
      detached: true,
      stdio: ['ignore', 'ignore', 'pipe'],
    });
    this.browser = await chromium.connectOverCDP(await debuggingAddress(this.process));
    const page = this.browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The browser started without a page.');
    await page.setViewportSize({ width: 390, height: 844 });
    await page.goto(address);
    return page;
  }

  /** Closes the browser normally, so that it writes all data to the disk. */
  async close(): Promise<void> {
    const session = await this.browser?.newBrowserCDPSession();
    await Promise.all([this.ended(), session?.send('Browser.close')]);
  }

  async kill(): Promise<void> {
    const ended = this.ended();
    if (this.isAlive && this.process?.pid) process.kill(-this.process.pid, 'SIGKILL');
    await ended;
  }

  async remove(): Promise<void> {
    await this.kill();
    await rm(this.profile, { recursive: true, maxRetries: 5 });
  }

  private get isAlive(): boolean {
    return this.process?.exitCode === null && this.process.signalCode === null;
  }

  private async ended(): Promise<void> {
    const { browser, process } = this;
    // Wait until Playwright has noticed that the browser has exited. Otherwise, when the next test starts, Playwright
    // would try to use pages that no longer exist.
    const left =
      browser?.isConnected() && new Promise((resolve) => browser.once('disconnected', () => resolve(true)));
    if (process && this.isAlive) await once(process, 'exit');
    await left;
  }
}

function debuggingAddress({ stderr }: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    let said = '';
    stderr?.on('data', (text: Buffer) => {
      said += String(text);
      const address = /ws:\S+/.exec(said)?.[0];
      if (address) resolve(address);
    });
    stderr?.on('end', () => reject(new Error(`The browser didn’t start: ${said}`)));
  });
}
