import { Capacitor } from '@capacitor/core';

export abstract class InAppBrowser {
  /** Opens a web page. If `mirrored` is true, the browser's buttons are arranged for a right-to-left language. */
  abstract open(url: string, options: { mirrored: boolean }): Promise<void>;
}

/** Opens web pages inside the app on phones and tablets, and in a new tab in desktop browsers. */
export class CapacitorInAppBrowser extends InAppBrowser {
  async open(url: string, { mirrored }: { mirrored: boolean }): Promise<void> {
    if (!Capacitor.isNativePlatform()) {
      window.open(url, '_blank', 'noopener');
      return;
    }
    const {
      DefaultSystemBrowserOptions,
      DefaultWebViewOptions,
      InAppBrowser: plugin,
    } = await import('@capacitor/inappbrowser');
    if (Capacitor.getPlatform() === 'ios') {
      const iOS = { ...DefaultSystemBrowserOptions.iOS, enableReadersMode: true };
      await plugin.openInSystemBrowser({ url, options: { ...DefaultSystemBrowserOptions, iOS } });
    } else {
      const options = { ...DefaultWebViewOptions, showURL: false, leftToRight: mirrored };
      await plugin.openInWebView({ url, options });
    }
  }
}
