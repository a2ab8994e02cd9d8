/**
 * What a colour tells the user. Always say the same with text or an icon, because some users can't tell the colours
 * apart.
 */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';
