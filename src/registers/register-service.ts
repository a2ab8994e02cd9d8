import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import type { Observable } from 'rxjs';
import type { MerchantRecord } from '../core/merchant-record';
import { parseJson } from '../core/parse-json';
import { SecureStorageService } from '../core/secure-storage-service';
import { SecureKey } from '../core/storage-keys';
import type { Register } from './register-types';

@Service()
export class RegisterService {
  private readonly http = inject(HttpClient);
  private readonly secureStorage = inject(SecureStorageService);

  userData: MerchantRecord | null = null;

  constructor() {
    void this.updateUserData();
  }

  async updateUserData(): Promise<void> {
    this.userData = parseJson<MerchantRecord>(await this.secureStorage.getItem(SecureKey.user));
  }

  getRegister(registerId: number | string): Observable<Register> {
    const query = this.userData?.nearpayMerchantId ? '?showSoftPos=true' : '';
    return this.http.get<Register>(`/api/pos/registers/${registerId}${query}`);
  }
}
