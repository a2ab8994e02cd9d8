/**
 * The name of the lock for starting and ending shifts. A request to close a register doesn't name the shift. So if the
 * app sends such a request again to get a missed report, no new shift may begin until the back end has answered.
 */
export const SHIFT_CHANGE = 'shift change';

/** The database key under which the device stores a closing until the report of its shift has arrived. */
export const CLOSING = 'closing';
