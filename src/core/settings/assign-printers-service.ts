/*
 * Fetches the print templates for receipts and kitchen tickets. The request is sent on each
 * subscription, not when the method is called.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { PrintTemplate } from './print-template';

@Service()
export class AssignPrintersService {
  private readonly http = inject(HttpClient);

  getTemplates(): Observable<PrintTemplate[]> {
    return this.http.get<PrintTemplate[]>('/api/pos/templates');
  }
}
