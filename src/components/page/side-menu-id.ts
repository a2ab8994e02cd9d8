import type { Direction } from '../../core/text/text-direction';

/**
 * Returns the ID of the side menu for a text direction. Each direction has a menu of its own, and a menu button has to
 * name the menu that it opens.
 */
export function sideMenuId(direction: Direction): 'sideMenu1' | 'sideMenu2' {
  return direction === 'ltr' ? 'sideMenu1' : 'sideMenu2';
}
