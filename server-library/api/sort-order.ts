/**
 * Defines the two sort directions as the strings that queries send.
 */
export const SortOrder = { Ascending: 'ASC', Descending: 'DESC' } as const;
export type SortOrder = (typeof SortOrder)[keyof typeof SortOrder];
