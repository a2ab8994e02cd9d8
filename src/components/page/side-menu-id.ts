import type { Direction } from '../../core/text/text-direction';

/**
 * Returns the ID of the side menu for a writing direction. Each writing direction has its own side menu, and a menu
 * button needs the ID of the menu that it opens.
 */
export function sideMenuId(direction: Direction): 'sideMenu1' | 'sideMenu2' {
  return direction === 'ltr' ? 'sideMenu1' : 'sideMenu2';
}
