import { HttpClient } from '@angular/common/http';
import { inject, Service } from '@angular/core';
import { map, type Observable } from 'rxjs';

/** A permission with a value, such as the largest discount that the user may give. */
export interface DataPermission {
  readonly objectName: string;
  /**
   * The value of the permission. Despite its name, this field isn't an ID: for the permission "MaxDiscount", it is the
   * largest discount in percent.
   */
  readonly dataPermissionId?: number;
}

@Service()
export class DataPermissionService {
  private readonly http = inject(HttpClient);

  getDataPermissions(objectName: string): Observable<DataPermission[]> {
    return this.http.get<DataPermission[]>('/api/data-permissions', { params: { objectName } });
  }

  getDataPermission(objectName: string): Observable<DataPermission | undefined> {
    return this.getDataPermissions(objectName).pipe(
      map((permissions) => permissions.find((permission) => permission.objectName === objectName)),
    );
  }
}
