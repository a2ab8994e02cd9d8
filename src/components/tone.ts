/**
 * The meaning of a colour. Also express the meaning with a text or an icon, because some users can't see the colour.
 */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';
