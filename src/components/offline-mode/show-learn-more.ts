import { fetchAhead } from '../../core/timing/fetch-ahead';
import type { OverlayService } from '../overlays/overlay-service';

const loadLearnMore = fetchAhead(() => import('./learn-more-component'));

/** Opens a dialog that lists the limits of offline mode. */
export async function showLearnMore(overlays: OverlayService): Promise<void> {
  const { LearnMoreComponent } = await loadLearnMore();
  void overlays.openDialog(LearnMoreComponent);
}
