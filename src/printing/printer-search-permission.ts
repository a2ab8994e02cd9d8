import { inject, Service } from '@angular/core';
import { SearchPermissions } from '../platform/printers/search-permissions';

/** The first version of Android in which an app needs a separate permission to find nearby devices. */
const NEARBY_DEVICES_VERSION = 12;

/** Asks the user for the permissions that a search for printers needs on Android. */
@Service()
export class PrinterSearchPermission {
  private readonly permissions = inject(SearchPermissions);

  /**
   * Asks for the missing permissions and returns the first one that the user denies, or `undefined` if the search can
   * start.
   */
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
