import { inject, Service } from '@angular/core';
import { LoadingController } from '@ionic/angular/loading-controller';
import { BackEndReach } from '../connection/back-end-reach';
import { htmlEntities } from '../text/html-entities';
import { htmlMessage } from './html-message';

const SPINNER_LIMIT_MS = 10_000;

/** Shows that the app is busy: either a full-screen loader with a text, or a small spinner. */
@Service()
export class LoaderService {
  private readonly overlays = inject(LoadingController);
  private readonly reach = inject(BackEndReach);

  private isLoading = false;
  private isSpinner = false;
  private spinnerTimer: ReturnType<typeof setTimeout> | undefined;
  /**
   * Settles when the latest loader or spinner is on the screen. Wait for this before closing the loader. If you try to
   * close it earlier, nothing happens, and the loader stays open.
   */
  private shown: Promise<unknown> = Promise.resolve();

  async showLoader(text: string): Promise<void> {
    if (this.isLoading) return;
    this.isLoading = true;
    await this.present({
      ...htmlMessage,
      spinner: null,
      cssClass: 'loader-screen',
      message:
        `<img src="assets/images/velmo_logo_login.svg" alt=""><div class="loader"></div>` +
        `<p>${htmlEntities(text)}</p>`,
    });
  }

  async hideLoader(): Promise<void> {
    if (!this.isLoading && this.reach.isOnline) return;
    this.isLoading = false;
    await this.closeTopmost();
  }

  async presentSpinner(): Promise<void> {
    if (this.isSpinner) return;
    this.isSpinner = true;
    this.spinnerTimer = setTimeout(() => void this.dismissSpinner(), SPINNER_LIMIT_MS);
    await this.present({ cssClass: 'commonLoader', mode: 'md', backdropDismiss: false });
  }

  async dismissSpinner(): Promise<void> {
    if (!this.isSpinner && this.reach.isOnline) return;
    clearTimeout(this.spinnerTimer);
    try {
      await this.closeTopmost();
      this.isSpinner = false;
    } catch (error) {
      console.error('Error occurred : ', error);
    }
  }

  private async present(options: Parameters<LoadingController['create']>[0]): Promise<void> {
    const presented = this.overlays.create(options).then((overlay) => overlay.present());
    this.shown = presented;
    await presented;
  }

  private async closeTopmost(): Promise<void> {
    await this.shown;
    if (await this.overlays.getTop()) await this.overlays.dismiss();
  }
}
