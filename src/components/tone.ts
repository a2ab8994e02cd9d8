/**
 * What a colour tells the user. Always add a text or an icon with the same meaning, because some users can't tell the
 * colours apart.
 */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';
