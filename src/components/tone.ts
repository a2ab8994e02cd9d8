/**
 * The meaning of a colour. Also express this meaning with a text or an icon, because some users can't distinguish the
 * colours.
 */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger';
