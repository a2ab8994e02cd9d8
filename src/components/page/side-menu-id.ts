import type { Direction } from '../../core/text/text-direction';

/**
 * Returns the ID of the side menu for a writing direction. English and Arabic have separate side menus, because a menu
 * can't move to the other side of the screen after it has been created.
 */
export function sideMenuId(direction: Direction): 'sideMenu1' | 'sideMenu2' {
  return direction === 'ltr' ? 'sideMenu1' : 'sideMenu2';
}
