import type { Routes } from '@angular/router';

/** Pages for developers: none in the app that shops get. */
export const devRoutes: Routes = [];
