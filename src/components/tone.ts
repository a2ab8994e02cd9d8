/** The meaning of a colour. Also show the meaning by a text or an icon, because some users can't see the colour. */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';
