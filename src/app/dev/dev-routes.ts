import type { Routes } from '@angular/router';

/**
 * Pages for developers. Local builds replace this file with one that contains such pages. The app for shops has none.
 */
export const devRoutes: Routes = [];
