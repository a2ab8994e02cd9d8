/*
 * Fetches all locations together with their registers in one GET request, which is sent anew for
 * each subscription to the returned observable.
 */
import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { LocationWithRegisters } from '../../registers/register-types';

@Service()
export class LocationService {
  private readonly http = inject(HttpClient);

  getLocation(): Observable<LocationWithRegisters[]> {
    return this.http.get<LocationWithRegisters[]>('/api/pos-service/registers/locations');
  }
}
