/*
 * Loads the register reports of one location and prepares them for the template. `locationId`
 * starts from the list of locations in the dashboard filter, `loadFigures` requests the report for
 * it, and `registerSums` converts the response before `registers` offers it as a list. Choosing
 * another location here doesn't write to the filter.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';
import { keyOutline, lockClosedOutline, lockOpenOutline } from 'ionicons/icons';
import { map } from 'rxjs';
import { BadgeComponent } from '../../components/badge-component';
import { AmountComponent } from '../../components/numbers/amount-component';
import { RegisterStatus } from '../../core/app-enums';
import { registerSums } from '../../registers/register-sums';
import { AppDashboardService } from '../app-dashboard-service';
import { DashboardFilterService } from '../dashboard-filter-service';
import { loadFigures } from '../figures';
import { DashboardCardComponent } from './dashboard-card-component';
import { FiguresStateComponent } from './figures-state-component';

/**
 * Shows all registers of a location. For each register, shows who used it last, when it was opened and closed, and
 * how much money it should contain.
 */
@Component({
  selector: 'app-register-reports',
  templateUrl: './register-reports-component.html',
  styleUrls: ['../../components/folding.css', './register-reports-component.css'],
  imports: [
    AmountComponent,
    BadgeComponent,
    DashboardCardComponent,
    DatePipe,
    FiguresStateComponent,
    IonIcon,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
})
export class RegisterReportsComponent {
  private readonly dashboard = inject(AppDashboardService);

  protected readonly icons = { card: keyOutline, closed: lockClosedOutline, opened: lockOpenOutline };
  /**
   * Templates can't use imported names directly, so the enum is made available as a field.
   */
  protected readonly status = RegisterStatus;

  readonly locations = inject(DashboardFilterService).locations;
  /**
   * Starts as the first location and can be overwritten. If the list of locations changes, it
   * falls back to the first one of the new list, or to `undefined` if that list is empty.
   */
  readonly locationId = linkedSignal(() => this.locations()[0]?.id);
  protected readonly figures = loadFigures(this.locationId, (id) =>
    this.dashboard.getRegisterReports(id).pipe(map(registerSums)),
  );
  /**
   * An empty list can mean that the figures aren't loaded yet or that there are no registers. Only
   * `figures` can tell the two apart.
   */
  protected readonly registers = computed(() => this.figures.value() ?? []);
}
