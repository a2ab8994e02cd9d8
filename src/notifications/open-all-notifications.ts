/*
 * Loads the component of the full list through a dynamic import and then opens it as a tall sheet.
 */
import type { OverlayService } from '../components/overlays/overlay-service';
import { fetchAhead } from '../core/timing/fetch-ahead';

const loadList = fetchAhead(() => import('./notifications-all-component'));

export async function openAllNotifications(overlays: OverlayService): Promise<void> {
  const { NotificationsAllComponent } = await loadList();
  await overlays.openSheet(NotificationsAllComponent, { tall: true });
}
