import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { RegisterLogsReport } from './register-sums';

/** Reports on the registers of a location: the last shift of each, and the money that it moved. */
@Service()
export class RegisterReportsService {
  private readonly http = inject(HttpClient);

  getRegisterReports(stockLocationId: number | string): Observable<RegisterLogsReport> {
    const params = { stockLocationId: Number(stockLocationId) };
    return this.http.get<RegisterLogsReport>('/api/dashboard/register-logs', { params });
  }
}
