/*
 * Lists developer pages that load when opened. The soak page also has a guard that brings in the
 * dashboard state provider before the page appears.
 */
import type { Routes } from '@angular/router';
import { lazyProvider } from '@ngxs/store';

export const devRoutes: Routes = [
  {
    path: 'dev/shared-parts',
    loadComponent: () => import('./shared-parts-page').then((file) => file.SharedPartsPage),
  },
  {
    path: 'dev/soak',
    canActivate: [lazyProvider(() => import('../../sale/look-ups/dashboard-state-provider'))],
    loadComponent: () => import('./soak-page').then((file) => file.SoakPage),
  },
];
