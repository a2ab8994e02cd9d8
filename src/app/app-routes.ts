import type { Routes } from '@angular/router';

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
];
