import { inject } from '@angular/core';
import type { Route, Routes } from '@angular/router';
import { TranslateService } from '@ngx-translate/core';
import { lazyProvider } from '@ngxs/store';
import { CommonService } from '../core/common-service';
import { UserResolver } from '../core/user-resolver';
import { goOnWithPayments } from '../payment/go-on-with-payments';
import { devRoutes } from './dev/dev-routes';

/** The device's products come with the first sell screen: nobody waits for them at sign-in. */
const sellPage: Route = {
  canActivate: [
    lazyProvider(() => import('../offline/catalogue/dashboard-state-provider')),
    goOnWithPayments,
  ],
  resolve: { user: UserResolver },
};

/** Until its page is here. */
function notAvailableYet(): boolean {
  const text = inject(TranslateService).instant('This is not available yet') as string;
  void inject(CommonService).warningMessage(text);
  return false;
}

export const routes: Routes = [
  {
    path: 'auth',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'login' },
      { path: 'login', loadComponent: () => import('./session/login-page').then((file) => file.LoginPage) },
      {
        path: 'select-language',
        loadComponent: () => import('./session/select-language-page').then((file) => file.SelectLanguagePage),
      },
    ],
  },
  {
    path: 'select-location-register',
    resolve: { user: UserResolver },
    loadComponent: () =>
      import('../registers/select-location-register-page').then((file) => file.SelectLocationRegisterPage),
  },
  {
    path: 'switch-location',
    resolve: { user: UserResolver },
    loadComponent: () => import('../registers/switch-location-page').then((file) => file.SwitchLocationPage),
  },
  {
    path: 'open-register',
    loadComponent: () => import('../registers/open-register-page').then((file) => file.OpenRegisterPage),
  },
  {
    path: 'custom-sell',
    ...sellPage,
    loadComponent: () => import('../sell-pages/grid/custom-sell-page').then((file) => file.CustomSellPage),
  },
  {
    path: 'classic-sell',
    ...sellPage,
    loadComponent: () => import('../sell-pages/classic-sell-page').then((file) => file.ClassicSellPage),
  },
  {
    path: 'invoice-list',
    loadComponent: () => import('../invoices/list/invoice-list-page').then((file) => file.InvoiceListPage),
  },
  {
    path: 'return-product',
    resolve: { user: UserResolver },
    loadComponent: () =>
      import('../invoices/returns/return-product-page').then((file) => file.ReturnProductPage),
  },
  {
    path: 'available-printers',
    loadComponent: () =>
      import('../printing/available/available-printers-page').then((file) => file.AvailablePrintersPage),
  },
  {
    path: 'settings',
    children: [
      {
        path: '',
        pathMatch: 'full',
        resolve: { user: UserResolver },
        loadComponent: () => import('../printing/settings/settings-page').then((file) => file.SettingsPage),
      },
      {
        path: 'printers',
        loadComponent: () => import('../printing/pairing/printer-page').then((file) => file.PrinterPage),
      },
      {
        path: 'list-bluetooth',
        loadComponent: () =>
          import('../printing/pairing/list-bluetooth-device-page').then(
            (file) => file.ListBluetoothDevicePage,
          ),
      },
      {
        path: 'added-printers',
        loadComponent: () =>
          import('../printing/added/added-printer-page').then((file) => file.AddedPrinterPage),
      },
      {
        path: 'surepay',
        loadComponent: () =>
          import('../printing/payment-devices/surepay-device-page').then((file) => file.SurepayDevicePage),
      },
      { path: 'payment-management', canActivate: [notAvailableYet], children: [] },
    ],
  },
  ...devRoutes,
];
