import type { Routes } from '@angular/router';

export const devRoutes: Routes = [
  {
    path: 'dev/shared-parts',
    loadComponent: () => import('./shared-parts-page').then((file) => file.SharedPartsPage),
  },
];
