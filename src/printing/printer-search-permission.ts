import { inject, Service } from '@angular/core';
import { SearchPermissions } from '../platform/printers/search-permissions';

/** Since this version Android asks about devices nearby apart from the location. */
const NEARBY_DEVICES_VERSION = 12;

/** Asks an Android user for what a search for printers needs. */
@Service()
export class PrinterSearchPermission {
  private readonly permissions = inject(SearchPermissions);

  /** What is still missing afterwards; undefined when the search may start. */
  async findMissing(): Promise<'location' | 'nearbyDevices' | undefined> {
    const version = await this.permissions.androidVersion();
    if (version === undefined) return undefined;
    const { permissions } = this;
    const isAllowed =
      (await permissions.has('ACCESS_FINE_LOCATION')) ||
      (await permissions.request(['ACCESS_FINE_LOCATION']));
    if (!isAllowed) return 'location';
    if (!(version >= NEARBY_DEVICES_VERSION)) return undefined;
    const mayScan = await permissions.has('BLUETOOTH_SCAN').catch(() => false);
    return mayScan || (await permissions.request(['BLUETOOTH_SCAN', 'BLUETOOTH_CONNECT']))
      ? undefined
      : 'nearbyDevices';
  }
}
