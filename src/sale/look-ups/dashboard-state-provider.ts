/*
 * Provides `DashboardState` to the NGXS store through a default export.
 */
import { provideStates } from '@ngxs/store';
import { DashboardState } from './dashboard-state';

export default provideStates([DashboardState]);
