import type { Direction } from '../../core/text/text-direction';

/** Each direction has its own drawer; a menu button names the one it opens. */
export function sideMenuId(direction: Direction): 'sideMenu1' | 'sideMenu2' {
  return direction === 'ltr' ? 'sideMenu1' : 'sideMenu2';
}
