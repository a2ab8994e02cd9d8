/*
 * Maps the app's addresses to pages whose code loads when they are first opened. The auth pages
 * stand outside the sign-in check, while the list in pages hangs below a route that runs
 * requireSignIn first. After that come the guards of the page itself, which either let the
 * navigation go on or answer with another address, and then the resolver for user where a route
 * has one. Guards and resolvers call inject(), which works because the router runs them in an
 * injection context. Settings that several routes share are spread into them from sellPage.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, type Route, Router, type Routes } from '@angular/router';
import { lazyProvider } from '@ngxs/store';
import { PermissionHelperService } from '../core/permissions/permission-helper-service';
import { requireSignIn } from '../core/session/require-sign-in';
import { UserResolver } from '../core/session/user-resolver';
import { requireStored } from '../core/storage/require-stored';
import { LocalKey } from '../core/storage/storage-keys';
import { FirstPageService } from '../sign-in/first-page-service';
import { devRoutes } from './dev/dev-routes';
import { isAfterFailedPage } from './failed-page';
import { resumePaymentsGuard } from './start/resume-payments';

/** Guards a page. If the user doesn't have the permission to open this page, the user's home page opens instead. */
const permissionGuard =
  (isAllowed: () => boolean): CanActivateFn =>
  () =>
    isAllowed() || inject(Router).parseUrl(inject(FirstPageService).address());
/**
 * The permission is looked up inside the arrow function, so each navigation asks again and a
 * changed permission counts at once. Calling inject() directly as the argument would fail, because
 * this line runs while the module loads, outside an injection context.
 */
const mayOpenInvoices = permissionGuard(() => inject(PermissionHelperService).mayOpenInvoices());
/**
 * Either condition is enough to open the settings. Because of the ||, isAfterFailedPage() is asked
 * only when the permission is missing, and the redirect to the home page happens only when both
 * are false.
 */
const mayOpenSettings = permissionGuard(
  () => inject(PermissionHelperService).mayOpenSettings() || isAfterFailedPage(),
);

/**
 * Shared settings for the routes of the sell pages and the page for closing a register. These pages open only if a
 * register is chosen. Before one of them opens, the app restores the last cart.
 */
const sellPage: Route = {
  canActivate: [
    requireStored(LocalKey.registerId, '/select-location-register'),
    lazyProvider(() => import('../sale/look-ups/dashboard-state-provider')),
    resumePaymentsGuard,
  ],
  resolve: { user: UserResolver },
};

/**
 * These routes are children of the empty path at the end of routes, so their addresses have no
 * prefix and requireSignIn covers them all. The developer routes are spread in last and therefore
 * get the same check.
 */
const pages: Routes = [
  {
    path: 'app-dashboard',
    canActivate: [permissionGuard(() => inject(FirstPageService).mayBeDashboard())],
    resolve: { user: UserResolver },
    loadComponent: () => import('../dashboard/app-dashboard-page').then((file) => file.AppDashboardPage),
  },
  {
    path: 'select-location-register',
    resolve: { user: UserResolver },
    loadComponent: () =>
      import('../shift/choosing/select-location-register-page').then(
        (file) => file.SelectLocationRegisterPage,
      ),
  },
  {
    path: 'switch-location',
    resolve: { user: UserResolver },
    loadComponent: () =>
      import('../shift/choosing/switch-location-page').then((file) => file.SwitchLocationPage),
  },
  {
    path: 'open-register',
    loadComponent: () => import('../shift/opening/open-register-page').then((file) => file.OpenRegisterPage),
  },
  {
    path: 'close-register',
    ...sellPage,
    canActivate: [
      permissionGuard(() => inject(PermissionHelperService).mayCloseRegister()),
      ...(sellPage.canActivate ?? []),
    ],
    // The canActivate list above replaces the one that ...sellPage brought in, so the shared
    // guards have to be spread into it again. Without that, this page would open with no register
    // chosen. The router lets the earliest failing guard decide, so a missing permission outranks
    // a missing register.
    loadComponent: () =>
      import('../shift/closing/close-register-page').then((file) => file.CloseRegisterPage),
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
    canActivate: [mayOpenInvoices],
    loadComponent: () => import('../invoices/list/invoice-list-page').then((file) => file.InvoiceListPage),
  },
  {
    path: 'return-product',
    canActivate: [mayOpenInvoices, requireStored(LocalKey.returnProduct, '/invoice-list')],
    resolve: { user: UserResolver },
    // The order of the two guards decides the redirect. A user who may not open invoices goes to
    // the home page, and only a permitted user without a stored product goes to the invoice list,
    // which has the same permission guard.
    loadComponent: () =>
      import('../invoices/returns/return-product-page').then((file) => file.ReturnProductPage),
  },
  {
    path: 'quotation-list',
    loadComponent: () =>
      import('../quotations/list/quotation-list-page').then((file) => file.QuotationListPage),
  },
  {
    path: 'available-printers',
    loadComponent: () =>
      import('../printing/available/available-printers-page').then((file) => file.AvailablePrintersPage),
  },
  {
    path: 'settings',
    canActivate: [mayOpenSettings],
    children: [
      {
        path: '',
        pathMatch: 'full',
        resolve: { user: UserResolver },
        // The permission guard sits on the parent route, so it covers this page and its siblings
        // when the settings are entered. The resolver belongs to this child alone, so the sibling
        // pages open without waiting for the user.
        loadComponent: () => import('./settings/settings-page').then((file) => file.SettingsPage),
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
          import('../payment/terminal/surepay-device-page').then((file) => file.SurepayDevicePage),
      },
      {
        path: 'payment-management',
        loadComponent: () =>
          import('../payment/terminal/payment-management-page').then((file) => file.PaymentManagementPage),
      },
    ],
  },
  ...devRoutes,
];

/**
 * Under auth, the empty path redirects to login, so /auth becomes /auth/login. It needs pathMatch
 * "full", because an empty path is otherwise a prefix of every address. In the second group,
 * canActivateChild makes the sign-in check run again when the user moves from one page to another,
 * whereas canActivate on that parent would by default run only on entering the group.
 */
export const routes: Routes = [
  {
    path: 'auth',
    children: [
      { path: '', pathMatch: 'full', redirectTo: 'login' },
      { path: 'login', loadComponent: () => import('../sign-in/login-page').then((file) => file.LoginPage) },
      {
        path: 'select-language',
        loadComponent: () =>
          import('../sign-in/select-language-page').then((file) => file.SelectLanguagePage),
      },
    ],
  },
  { path: '', canActivateChild: [requireSignIn], children: pages },
];
