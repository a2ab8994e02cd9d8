import { DATE_PIPE_DEFAULT_OPTIONS } from '@angular/common';
import { provideHttpClient, withInterceptors } from '@angular/common/http';
import {
  type ApplicationConfig,
  inject,
  provideAppInitializer,
  provideBrowserGlobalErrorListeners,
} from '@angular/core';
import {
  provideRouter,
  RouteReuseStrategy,
  withDisabledInitialNavigation,
  withNavigationErrorHandler,
  withPreloading,
  withRouterConfig,
} from '@angular/router';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateLoader, provideTranslateService, TranslateService } from '@ngx-translate/core';
import { provideStore, withNgxsPlugin } from '@ngxs/store';
import { firstValueFrom } from 'rxjs';
import { DATE_FORMAT_DISPLAY } from '../core/app-constants';
import { ReachInterceptor } from '../core/connection/reach-interceptor';
import { AuthTokenInterceptor } from '../core/http/auth-token-interceptor';
import { GzipJsonInterceptor } from '../core/http/gzip-json-interceptor';
import { HostInterceptor } from '../core/http/host-interceptor';
import { ResponseMessageInterceptor } from '../core/http/response-message-interceptor';
import { UnauthorizedInterceptor } from '../core/http/unauthorized-interceptor';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { TextFileLoader } from '../core/text/text-file-loader';
import { providePlatform } from '../platform/platform';
import { persistState } from '../state/persist-state';
import { SharedState } from '../state/shared-state';
import { routes } from './app-routes';
import { afterFailedPage, PageReuse } from './failed-page';
import { PreloadAfterSignIn } from './preload-after-sign-in';

export const appConfig: ApplicationConfig = {
  providers: [
    provideBrowserGlobalErrorListeners(),
    // The router doesn't open a page by itself when the app starts. The root component chooses the first page as soon
    // as it knows whether a user is signed in.
    provideRouter(
      routes,
      withDisabledInitialNavigation(),
      withPreloading(PreloadAfterSignIn),
      withNavigationErrorHandler(afterFailedPage),
      // If the user goes back while a dialog is open, the app only closes the dialog and stays on the page. But the
      // browser has already gone back in its history, so `computed` moves it forward again. The default setting would
      // overwrite the previous page's entry in the history.
      withRouterConfig({ resolveNavigationPromiseOnError: true, canceledNavigationResolution: 'computed' }),
    ),
    { provide: RouteReuseStrategy, useClass: PageReuse },
    provideIonicAngular({
      mode: 'md',
      hardwareBackButton: true,
      useSetInputAPI: true,
      animated: !matchMedia('(prefers-reduced-motion: reduce)').matches,
    }),
    provideHttpClient(
      withInterceptors([
        HostInterceptor,
        ResponseMessageInterceptor,
        AuthTokenInterceptor,
        ReachInterceptor,
        UnauthorizedInterceptor,
        GzipJsonInterceptor,
      ]),
    ),
    provideStore(
      [SharedState],
      { compatibility: { strictContentSecurityPolicy: true } },
      withNgxsPlugin(persistState),
    ),
    provideTranslateService({ loader: provideTranslateLoader(TextFileLoader) }),
    { provide: DATE_PIPE_DEFAULT_OPTIONS, useValue: { dateFormat: DATE_FORMAT_DISPLAY } },
    provideAppInitializer(loadTexts),
    providePlatform(),
  ],
};

/**
 * Loads the translations before the first page opens. Otherwise, the page would appear in English and then change its
 * language.
 */
async function loadTexts(): Promise<void> {
  const translate = inject(TranslateService);
  const language = inject(StorageService).getItem(LocalKey.language) ?? 'en';
  try {
    await firstValueFrom(translate.use(language));
  } catch (error) {
    console.error('The translations could not be loaded. The app starts in English.', error);
  }
}
