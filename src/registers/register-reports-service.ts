import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { RegisterLogsReport } from './register-sums';

/**
 * Loads a report about all registers of a location. For each register, the report contains the last shift and its
 * payments.
 */
@Service()
export class RegisterReportsService {
  private readonly http = inject(HttpClient);

  getRegisterReports(stockLocationId: number | string): Observable<RegisterLogsReport> {
    const params = { stockLocationId: Number(stockLocationId) };
    return this.http.get<RegisterLogsReport>('/api/dashboard/register-logs', { params });
  }
}
