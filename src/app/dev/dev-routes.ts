import type { Routes } from '@angular/router';

/** Pages for developers. Local builds replace this file with a list of such pages. The app for shops has none. */
export const devRoutes: Routes = [];
