import type { Direction } from '../../core/text/text-direction';

/** English and Arabic have separate side menus, because a menu can't move to the other side of the screen. */
export function sideMenuId(direction: Direction): 'sideMenu1' | 'sideMenu2' {
  return direction === 'ltr' ? 'sideMenu1' : 'sideMenu2';
}
