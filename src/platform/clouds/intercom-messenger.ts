// The package is in the older module format, whose names don't arrive through `import()`: load this file instead.
export { Intercom, showNewMessage, shutdown } from '@intercom/messenger-js-sdk';
