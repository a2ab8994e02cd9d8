import type { Routes } from '@angular/router';

/**
 * The routes of the pages for developers. This list is empty, because production builds have no such pages. Local
 * builds use `dev-routes.local.ts` instead.
 */
export const devRoutes: Routes = [];
